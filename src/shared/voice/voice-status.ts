import type { VoiceDevice } from "./voice-device";
import type { VoiceModel, VoicePrecision } from "./voice-models";

/** Written last: a model's folder without one is an unfinished download. */
export interface VoiceModelManifest {
  id: string;
  precision: VoicePrecision;
  repo: string;
  /** Paths in the repository, in the order they were downloaded. */
  files: string[];
  installedAt: string;
}

export interface VoiceStatus {
  catalog: VoiceModel[];
  installed: VoiceModelManifest[];
  selectedModel: string | null;
  selectedPrecision: VoicePrecision;
  device: VoiceDevice;
  /** The saved device needs other browser switches than this run was started with. */
  restartRequired: boolean;
}

export interface VoiceDownloadProgress {
  completedFiles: number;
  totalFiles: number;
  receivedBytes: number;
  /** Sizes are not known in advance. */
  totalBytes: null;
  currentFile: string;
}

export interface VoiceProgressEvent {
  modelId: string;
  precision: VoicePrecision;
  phase: "downloading" | "done" | "error";
  progress: VoiceDownloadProgress;
  error?: string;
}

/** One version of one model. */
export interface SpeechModelChoice {
  model: VoiceModel;
  precision: VoicePrecision;
}

/** What dictation transcribes with; nothing until a model is both selected and installed. */
export function modelInUse(status: VoiceStatus | null): SpeechModelChoice | null {
  const model = status?.catalog.find(({ id }) => id === status.selectedModel);
  if (!model || !status?.installed.some(({ id }) => id === model.id)) return null;
  return { model, precision: status.selectedPrecision };
}
