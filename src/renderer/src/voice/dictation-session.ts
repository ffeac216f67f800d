import { t } from "@shared/i18n/translate";
import { errorMessage } from "@shared/util/errors";
import { joinTranscript } from "@shared/voice/voice-composer";
import { allSpeechFixed, type SpeechCoverage, segmentPaused } from "@shared/voice/voice-speech-coverage";
import type { SpeechModelChoice } from "@shared/voice/voice-status";
import { VoiceRecorder } from "./capture/voice-recorder";
import { transcribeAudio } from "./speech/transcriber";

const TICK_MS = 250;
/** Silence after speech that has the stretch before it transcribed. */
const PAUSE_MS = 600;
const SILENCE_LEVEL = 0.008;
/** Silence that ends the recording. */
const SILENCE_HOLD_MS = 8000;
const MAX_RECORDING_MS = 60_000;

export type DictationPhase = "idle" | "recording" | "transcribing";

interface SessionHost {
  /** Asked anew each time: the model can be changed or removed during a recording. */
  model(): SpeechModelChoice | null;
  /** While the push-to-talk key is down, silence ends nothing. */
  isHeld(): boolean;
  onPhase(phase: DictationPhase): void;
  onInterim(text: string): void;
  onFinal(text: string): void;
  onError(message: string): void;
}

/** One dictation. Each stretch of speech is transcribed once: at the pause after it, or at the end. */
export class DictationSession {
  private readonly startedAt = performance.now();
  private readonly state: SpeechCoverage = {
    everSawSpeech: false,
    segmentHasSpeech: false,
    lastVoiceAt: this.startedAt,
  };
  private readonly loop = setInterval(() => this.tick(), TICK_MS);
  /** The text of the recording up to `fixedFrame`. */
  private fixedText = "";
  private fixedFrame = 0;
  private pass: Promise<void> | null = null;
  private passFailed = false;
  private ending: Promise<boolean> | undefined;
  private stopped = false;
  private discarded = false;

  private constructor(
    private readonly recorder: VoiceRecorder,
    private readonly host: SessionHost,
  ) {}

  static async open(host: SessionHost): Promise<DictationSession> {
    const recorder = new VoiceRecorder();
    await recorder.start().catch((error) => {
      throw new Error(t("errors.voice.microphoneFailed", { reason: errorMessage(error) }));
    });
    return new DictationSession(recorder, host);
  }

  /** Something was said that isn't text yet. */
  get owesWords(): boolean {
    return this.stopped || this.pass !== null || this.state.segmentHasSpeech;
  }

  /** No voice so far, not even a word too short for the ticks. A model makes words of silence, too. */
  get isSilent(): boolean {
    return !this.state.everSawSpeech && !this.recorder.wasLoud(SILENCE_LEVEL);
  }

  /** Ends the recording and transcribes what is left. False when some of it is lost. */
  finish(): Promise<boolean> {
    this.ending ??= this.hearOut();
    return this.ending;
  }

  private async hearOut(): Promise<boolean> {
    if (this.stopped) return false;
    this.stop();
    const model = this.host.model();
    if (model) this.host.onPhase("transcribing");
    const isHeard = model !== null && (await this.runFinalPass(model));
    if (!this.discarded) this.host.onPhase("idle");
    return isHeard;
  }

  /** The host hears nothing more of this session. */
  discard(): void {
    this.discarded = true;
    this.stop();
  }

  /** Every way out leads through here, before anything is awaited. */
  private stop(): void {
    this.stopped = true;
    clearInterval(this.loop);
    this.recorder.release();
  }

  private tick(): void {
    const { state } = this;
    const now = performance.now();
    if (this.recorder.getLevel() >= SILENCE_LEVEL) {
      state.lastVoiceAt = now;
      state.everSawSpeech = state.segmentHasSpeech = true;
    }
    const model = this.host.model();
    if (model && !this.pass && !this.passFailed && segmentPaused(state, now, PAUSE_MS)) {
      this.pass = this.runInterimPass(model, now).finally(() => {
        this.pass = null;
      });
    }
    const fellSilent =
      state.everSawSpeech && now - state.lastVoiceAt >= SILENCE_HOLD_MS && !this.host.isHeld();
    if (!model || fellSilent || now - this.startedAt >= MAX_RECORDING_MS) void this.finish();
  }

  private async runInterimPass(model: SpeechModelChoice, now: number): Promise<void> {
    try {
      await this.fixRecorded(model);
      this.state.segmentHasSpeech = this.state.lastVoiceAt > now;
      if (!this.stopped) this.host.onInterim(this.fixedText);
    } catch (error) {
      this.passFailed = true;
      if (!this.discarded) this.host.onError(errorMessage(error));
    }
  }

  private async runFinalPass(model: SpeechModelChoice): Promise<boolean> {
    try {
      await this.pass;
      if (!this.discarded && !allSpeechFixed(this.state)) await this.fixRecorded(model);
      if (!this.discarded) this.host.onFinal(this.fixedText);
      return !this.discarded;
    } catch (error) {
      console.error("[voice] transcription failed", error);
      if (!this.discarded) this.host.onError(errorMessage(error));
      return false;
    }
  }

  /** Turns all that was recorded since the last pass into text. */
  private async fixRecorded(model: SpeechModelChoice): Promise<void> {
    const toFrame = this.recorder.frameCount();
    const audio = await this.recorder.getPcm16k(this.fixedFrame, toFrame);
    if (audio.length > 0)
      this.fixedText = joinTranscript(this.fixedText, await transcribeAudio(audio, model));
    this.fixedFrame = toFrame;
  }
}
