import { i18n } from "@shared/i18n/translate";
import type { SpeechModelChoice } from "@shared/voice/voice-status";
import { type VoiceWorkerRequest, type VoiceWorkerResponse, voiceEngineKey } from "./worker-messages";

/** A worker, and the requests that it still owes an answer. */
class SpeechWorker {
  private readonly worker = new Worker(new URL("./speech-worker.ts", import.meta.url), { type: "module" });
  private readonly pending = new Map<number, { resolve(text: string): void; reject(error: Error): void }>();
  /** It takes no more requests, and ends with its last answer. */
  retired = false;

  constructor() {
    this.worker.onmessage = ({ data }: MessageEvent<VoiceWorkerResponse>) => this.settle(data);
    this.worker.onerror = (event) => {
      event.preventDefault();
      this.failAll(new Error(event.message || "Voice worker failed"));
    };
  }

  get isIdle(): boolean {
    return this.pending.size === 0;
  }

  post(request: VoiceWorkerRequest): Promise<string> {
    return new Promise((resolve, reject) => {
      this.pending.set(request.id, { resolve, reject });
      this.worker.postMessage(request, [request.audio.buffer]);
    });
  }

  retire(): void {
    this.retired = true;
    if (this.isIdle) this.worker.terminate();
  }

  private settle(response: VoiceWorkerResponse): void {
    const answer = this.pending.get(response.id);
    if (!answer) return;
    this.pending.delete(response.id);
    if ("error" in response) answer.reject(new Error(response.error));
    else answer.resolve(response.text);
    // After one failed load or run, the runtime fails every later one in the same way.
    if (this.retired || "error" in response) this.retire();
  }

  private failAll(error: Error): void {
    for (const { reject } of this.pending.values()) reject(error);
    this.pending.clear();
    this.retire();
  }
}

let current: SpeechWorker | undefined;
let latestKey: string | undefined;
let nextId = 0;

function getWorker(engineKey: string): SpeechWorker {
  // A model's memory, up to 1.3 GB, is given back only when its worker ends.
  if (engineKey !== latestKey && current?.isIdle) current.retire();
  latestKey = engineKey;
  if (!current || current.retired) current = new SpeechWorker();
  return current;
}

/** The audio's buffer is handed over, which empties it for the caller. */
export function transcribeAudio(
  audio: Float32Array<ArrayBuffer>,
  choice: SpeechModelChoice,
): Promise<string> {
  return getWorker(voiceEngineKey(choice)).post({ ...choice, id: nextId++, audio, language: i18n.language });
}
