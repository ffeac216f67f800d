// Loads the two families of models. Only the worker imports this, and each library only when a model needs it.
import { TARGET_SAMPLE_RATE } from "@shared/voice/voice-audio";
import { runtimeForPrecision, VOICE_NEEDS_GPU_ERROR } from "@shared/voice/voice-device";
import { parakeetFiles, VOICE_MODEL_BASE_URL } from "@shared/voice/voice-files";
import type { VoicePrecision } from "@shared/voice/voice-models";
import type { SpeechModelChoice } from "@shared/voice/voice-status";
import { env as onnxEnv } from "onnxruntime-web";
import wasm from "onnxruntime-web/ort-wasm-simd-threaded.asyncify.wasm?url";
import { GPU_POWER_PREFERENCE, probeGpu } from "./gpu-probe";

const PARAKEET_GPU_BACKEND = "webgpu-hybrid";
/** Whisper hears this much at once, and drops the rest unless it is told to go on. */
const WHISPER_CHUNK_SECONDS = 30;

type Device = "wasm" | "webgpu";
export type SpeechEngine = (audio: Float32Array, language: string) => Promise<string>;

export async function loadEngine(choice: SpeechModelChoice): Promise<SpeechEngine> {
  const device = await resolveDevice(choice.precision);
  // Both libraries share this runtime. Left alone, they would fetch it from the network.
  onnxEnv.wasm.wasmPaths = { wasm };
  onnxEnv.webgpu.powerPreference = GPU_POWER_PREFERENCE;
  return choice.model.engine === "parakeet" ? loadParakeet(choice, device) : loadPipeline(choice, device);
}

async function resolveDevice(precision: VoicePrecision): Promise<Device> {
  if (runtimeForPrecision(precision) === "cpu") return "wasm";
  if (!(await probeGpu()).available) throw new Error(VOICE_NEEDS_GPU_ERROR);
  return "webgpu";
}

async function loadPipeline({ model, precision }: SpeechModelChoice, device: Device): Promise<SpeechEngine> {
  const { env, pipeline } = await import("@huggingface/transformers");
  env.allowRemoteModels = false;
  env.allowLocalModels = true;
  env.localModelPath = VOICE_MODEL_BASE_URL;
  // It would hold every model a second time, and serve the old files after a new install.
  env.useBrowserCache = false;
  const dtype = precision === "fp16" ? "fp16" : "q8";
  const recognise = await pipeline("automatic-speech-recognition", model.id, { dtype, device });

  if (recognise.model.config.model_type !== "whisper") {
    return async (audio) => (await recognise(padToWholeSeconds(audio))).text.trim();
  }
  const languageTokens = Reflect.get(recognise.model.generation_config ?? {}, "lang_to_id") ?? {};
  return async (audio, language) => {
    const code = new Intl.Locale(language).language;
    const spoken = `<|${code}|>` in languageTokens ? { language: code } : {};
    return (await recognise(audio, { chunk_length_s: WHISPER_CHUNK_SECONDS, ...spoken })).text.trim();
  };
}

/** Moonshine is allowed six tokens for each whole second, which would cut a short phrase off. */
function padToWholeSeconds(audio: Float32Array): Float32Array {
  const padded = new Float32Array(Math.ceil(audio.length / TARGET_SAMPLE_RATE) * TARGET_SAMPLE_RATE);
  padded.set(audio);
  return padded;
}

function parakeetFileUrls({ model, precision }: SpeechModelChoice) {
  const folder = `${VOICE_MODEL_BASE_URL}${model.id}/`;
  const { encoder, decoder, tokenizer, preprocessor } = parakeetFiles(precision);
  return {
    encoderUrl: folder + encoder,
    decoderUrl: folder + decoder,
    tokenizerUrl: folder + tokenizer,
    preprocessorUrl: folder + preprocessor,
  };
}

async function loadParakeet(choice: SpeechModelChoice, device: Device): Promise<SpeechEngine> {
  const { fromUrls } = await import("parakeet.js");
  const parakeet = await fromUrls({
    ...parakeetFileUrls(choice),
    backend: device === "webgpu" ? PARAKEET_GPU_BACKEND : "wasm",
    preprocessorBackend: "onnx",
  });
  return async (audio) => (await parakeet.transcribe(audio, TARGET_SAMPLE_RATE)).utterance_text.trim();
}
