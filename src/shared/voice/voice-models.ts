export const VOICE_PRECISIONS = ["int8", "fp16"] as const;

export type VoicePrecision = (typeof VOICE_PRECISIONS)[number];

export function isVoicePrecision(value: unknown): value is VoicePrecision {
  return VOICE_PRECISIONS.some((precision) => precision === value);
}

const CATALOGUE = [
  {
    id: "moonshine-base",
    engine: "pipeline",
    repo: "onnx-community/moonshine-base-ONNX",
    languages: "en",
    license: "MIT",
    approxSizeMb: { int8: 63, fp16: 201 },
  },
  {
    id: "moonshine-tiny",
    engine: "pipeline",
    repo: "onnx-community/moonshine-tiny-ONNX",
    languages: "en",
    license: "MIT",
    approxSizeMb: { int8: 28, fp16: 92 },
  },
  {
    id: "whisper-base",
    engine: "pipeline",
    repo: "onnx-community/whisper-base",
    languages: "multi",
    license: "Apache-2.0",
    approxSizeMb: { int8: 77, fp16: 146 },
  },
  {
    id: "whisper-small",
    engine: "pipeline",
    repo: "onnx-community/whisper-small",
    languages: "multi",
    license: "Apache-2.0",
    approxSizeMb: { int8: 249, fp16: 485 },
  },
  {
    id: "parakeet-v3",
    engine: "parakeet",
    repo: "ysdede/parakeet-tdt-0.6b-v3-onnx",
    languages: "multi",
    license: "CC-BY-4.0",
    approxSizeMb: { int8: 670, fp16: 1275 },
  },
  {
    id: "parakeet-v2",
    engine: "parakeet",
    repo: "ysdede/parakeet-tdt-0.6b-v2-onnx",
    languages: "en",
    license: "CC-BY-4.0",
    approxSizeMb: { int8: 661, fp16: 1257 },
  },
] as const;

type VoiceModelId = (typeof CATALOGUE)[number]["id"];

export interface VoiceModel {
  id: VoiceModelId;
  engine: "pipeline" | "parakeet";
  /** The repository on the speech-model hub. */
  repo: string;
  languages: "en" | "multi";
  license: string;
  defaultPrecision: VoicePrecision;
  precisions: readonly VoicePrecision[];
  approxSizeMb: Record<VoicePrecision, number>;
  noteKey: `voice.models.${VoiceModelId}.note`;
}

export const VOICE_MODELS: readonly VoiceModel[] = CATALOGUE.map((model) => ({
  ...model,
  defaultPrecision: "int8",
  precisions: VOICE_PRECISIONS,
  noteKey: `voice.models.${model.id}.note`,
}));

export function listVoiceModels(): VoiceModel[] {
  return [...VOICE_MODELS];
}

export function getVoiceModel(id: unknown): VoiceModel | undefined {
  return VOICE_MODELS.find((model) => model.id === id);
}
