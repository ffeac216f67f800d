import type { SpeechModelChoice } from "@shared/voice/voice-status";

export interface VoiceWorkerRequest extends SpeechModelChoice {
  id: number;
  /** Mono, 16 kHz. */
  audio: Float32Array<ArrayBuffer>;
  /** The interface's, for a model that can't tell which language it hears. */
  language: string;
}

export type VoiceWorkerResponse = { id: number; text: string } | { id: number; error: string };

export const voiceEngineKey = ({ model, precision }: SpeechModelChoice) => `${model.id}:${precision}`;
