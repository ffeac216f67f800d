/*
 * Answers each transcription request with its text or its error, under the request's id. One
 * engine is kept while requests name the same model and precision. Requests go through a queue, so
 * two of them don't load engines at once.
 */
import { errorMessage } from "@shared/util/errors";
import { createSerialQueue } from "@shared/util/serial-queue";
import { loadEngine, type SpeechEngine } from "./speech-engines";
import { type VoiceWorkerRequest, type VoiceWorkerResponse, voiceEngineKey } from "./worker-messages";

const enqueue = createSerialQueue();
let loaded: { key: string; engine: SpeechEngine } | undefined;

async function transcribe(request: VoiceWorkerRequest): Promise<string> {
  const key = voiceEngineKey(request);
  // Assigned only once the load succeeds, so a failed one leaves the earlier engine in place.
  if (loaded?.key !== key) loaded = { key, engine: await loadEngine(request) };
  return loaded.engine(request.audio, request.language);
}

const reply = (response: VoiceWorkerResponse) => postMessage(response);

addEventListener("message", ({ data: request }: MessageEvent<VoiceWorkerRequest>) => {
  enqueue(() => transcribe(request)).then(
    (text) => reply({ id: request.id, text }),
    (error) => reply({ id: request.id, error: errorMessage(error) }),
  );
});
