export interface DictationHandlers {
  onStart(): void;
  /** Each text is the whole transcript so far. */
  onInterim(text: string): void;
  onFinal(text: string): void;
}

export interface VoiceDictation {
  phase: "idle" | "recording" | "transcribing";
  /** A speech model is there to transcribe with. */
  ready: boolean;
  model: string | null;
  error: string | null;
  toggle(): void;
  hold(): void;
  release(): void;
  /** No handler is called after this. */
  cancel(): void;
}

const UNAVAILABLE: VoiceDictation = {
  phase: "idle",
  ready: false,
  model: null,
  error: null,
  toggle() {},
  hold() {},
  release() {},
  cancel() {},
};

/** The application has no speech recognition yet, so dictation is never ready. */
export function useVoiceDictation(_handlers: DictationHandlers): VoiceDictation {
  return UNAVAILABLE;
}
