// Which files a model consists of, and the address under which the page reads them.
import type { VoiceModel, VoicePrecision } from "./voice-models";

export const VOICE_PROTOCOL_SCHEME = "oru-voice";
export const VOICE_PROTOCOL_HOST = "model";
export const VOICE_MODEL_BASE_URL = `${VOICE_PROTOCOL_SCHEME}://${VOICE_PROTOCOL_HOST}/`;

const PIPELINE_SUFFIXES: Record<VoicePrecision, string> = { int8: "_quantized", fp16: "_fp16" };
/** A listing comes from outside, and on Windows a backslash or a colon would lead out of the model's folder. */
const TOP_LEVEL_TEXT_FILE = /^[^/\\:]+\.(json|txt)$/;

export function parakeetFiles(precision: VoicePrecision) {
  return {
    encoder: `encoder-model.${precision}.onnx`,
    decoder: `decoder_joint-model.${precision}.onnx`,
    tokenizer: "vocab.txt",
    preprocessor: "nemo128.onnx",
  };
}

/** Those of a repository's files that one version of its model needs, in the listing's order. */
export function selectVoiceModelFiles(
  engine: VoiceModel["engine"],
  precision: VoicePrecision,
  repoFiles: string[],
): string[] {
  if (engine === "parakeet") {
    const wanted = ["config.json", ...Object.values(parakeetFiles(precision))];
    return repoFiles.filter((file) => wanted.includes(file));
  }
  const suffix = PIPELINE_SUFFIXES[precision];
  const weights = [`onnx/encoder_model${suffix}.onnx`, `onnx/decoder_model_merged${suffix}.onnx`];
  return repoFiles.filter((file) => weights.includes(file) || TOP_LEVEL_TEXT_FILE.test(file));
}
