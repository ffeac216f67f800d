import { MAX_RECORDING_BYTES } from "@shared/assistant/copilot-audio";
import { navigationContext } from "../navigation/place";

const FORMATS = ["audio/webm;codecs=opus", "audio/webm", "audio/mp4"] as const;
const BITS_PER_SECOND = 64_000;
const CHUNK_MS = 250;
const MAX_RECORDING_MS = 20_000;

/** "empty": no speech was heard. */
export type CopilotVoiceState = "idle" | "requesting" | "listening" | "transcribing" | "empty" | "error";

/** Hears each question, and whether the user is still where they asked it. */
export type SpokenQuestionListener = (text: string, isStillThere: boolean) => void;

interface Recording {
  id: string;
  /** When it started. */
  context: string;
  stream?: MediaStream;
  recorder?: MediaRecorder;
  timer?: ReturnType<typeof setTimeout>;
}

/** Records one question at a time. Whatever comes for an earlier one is dropped. */
export class SpokenQuestions {
  private current: Recording | null = null;

  constructor(
    private readonly onState: (state: CopilotVoiceState) => void,
    private readonly onText: SpokenQuestionListener,
  ) {}

  async start(): Promise<void> {
    this.cancel();
    // Or the microphone would hear the reply that is being read aloud.
    speechSynthesis.cancel();
    const recording: Recording = { id: crypto.randomUUID(), context: navigationContext() };
    this.current = recording;
    this.onState("requesting");
    await this.record(recording).catch(() => this.fail(recording));
  }

  /** Ends the recording, which is then transcribed. */
  stop(): void {
    const recorder = this.current?.recorder;
    if (recorder?.state === "recording") recorder.stop();
  }

  cancel(): void {
    const recording = this.current;
    this.stop();
    this.current = null;
    if (recording) {
      release(recording);
      // The host ends a transcription by itself after a while.
      window.oruDesktop.copilotNavigation.cancel(recording.id).catch(() => {});
    }
    this.onState("idle");
  }

  /** The microphone doesn't follow the user elsewhere. What was said by then is still heard out. */
  placeChanged(): void {
    const { current } = this;
    const isSpoken = current?.recorder?.state === "inactive";
    if (current && !isSpoken && current.context !== navigationContext()) this.cancel();
  }

  private fail(recording: Recording): void {
    if (this.current !== recording) return;
    this.cancel();
    this.onState("error");
  }

  private async record(recording: Recording): Promise<void> {
    const audio = { echoCancellation: true, noiseSuppression: true };
    recording.stream = await navigator.mediaDevices.getUserMedia({ audio });
    if (this.current !== recording) return release(recording);
    const mimeType = FORMATS.find((format) => MediaRecorder.isTypeSupported(format));
    if (!mimeType) throw new Error("Audio format unavailable");

    const recorder = new MediaRecorder(recording.stream, { mimeType, audioBitsPerSecond: BITS_PER_SECOND });
    recording.recorder = recorder;
    const chunks: Blob[] = [];
    let size = 0;
    recorder.ondataavailable = ({ data }) => {
      size += data.size;
      if (size > MAX_RECORDING_BYTES) this.fail(recording);
      else chunks.push(data);
    };
    recorder.onerror = () => this.fail(recording);
    recorder.onstop = () => {
      release(recording);
      if (this.current !== recording) return;
      this.transcribe(recording, new Blob(chunks), mimeType).catch(() => this.fail(recording));
    };
    recorder.start(CHUNK_MS);
    this.onState("listening");
    recording.timer = setTimeout(() => this.stop(), MAX_RECORDING_MS);
  }

  private async transcribe(
    recording: Recording,
    sound: Blob,
    mimeType: (typeof FORMATS)[number],
  ): Promise<void> {
    this.onState("transcribing");
    const bytes = new Uint8Array(await sound.arrayBuffer());
    const { transcribe } = window.oruDesktop.copilotNavigation;
    const { text } = await transcribe({ requestId: recording.id, bytes, mimeType });
    if (this.current !== recording) return;
    this.current = null;
    this.onState(text ? "idle" : "empty");
    if (text) this.onText(text, recording.context === navigationContext());
  }
}

function release({ timer, stream }: Recording): void {
  clearTimeout(timer);
  for (const track of stream?.getTracks() ?? []) track.stop();
}
