// The speech-model hub on loopback: its listing, and downloads that redirect to a file store as the real ones do.
import { once } from "node:events";
import { createServer, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { VOICE_MODELS, type VoiceModel } from "@shared/voice/voice-models";
import { onTestFinished } from "vitest";
import { moonshineRepository, parakeetRepository, type Repository, whisperRepository } from "./models";

export const ENCODER_FILE = "onnx/encoder_model_quantized.onnx";

function repositoryOf(modelId: string): Repository {
  if (modelId.startsWith("parakeet")) return parakeetRepository();
  return modelId.startsWith("whisper") ? whisperRepository() : moonshineRepository();
}

/** Serves every model of the catalogue until the test ends. */
export async function startSpeechHub() {
  const repositories = Object.fromEntries(VOICE_MODELS.map(({ id }) => [id, repositoryOf(id)])) as Record<
    VoiceModel["id"],
    Repository
  >;
  const interceptions = new Map<string, (response: ServerResponse) => void>();

  const server = createServer((request, response) => {
    const url = new URL(request.url ?? "", "http://hub");
    const model = VOICE_MODELS.find(({ repo }) => url.pathname.includes(`/${repo}/`));
    if (!model) return void response.writeHead(404).end();
    const files = repositories[model.id];
    if (request.url === `/api/models/${model.repo}/tree/main?recursive=true`) {
      const entries = Object.keys(files).map((path) => ({ type: "file", path }));
      return void response.end(JSON.stringify([{ type: "directory", path: "onnx" }, ...entries]));
    }
    if (url.search === "?download=true")
      return void response.writeHead(302, { location: `/store${url.pathname}` }).end();

    const file = decodeURIComponent(url.pathname.replace(`/store/${model.repo}/resolve/main/`, ""));
    const intercept = interceptions.get(file);
    interceptions.delete(file);
    if (intercept) intercept(response);
    else response.writeHead(file in files ? 200 : 404).end(files[file]);
  });
  await once(server.listen(0, "127.0.0.1"), "listening");
  onTestFinished(() => void server.close().closeAllConnections());

  /** Leaves the next download of that file to the test. */
  const takeOver = (file: string) =>
    new Promise<ServerResponse>((resolve) => interceptions.set(file, resolve));

  return {
    env: { ORU_DESKTOP_SPEECH_HUB_URL: `http://127.0.0.1:${(server.address() as AddressInfo).port}` },
    repositories,
    takeOver,
    /** The next download of that file stops after its first bytes; `destroy()` then breaks it off. */
    async stall(file: string): Promise<ServerResponse> {
      const response = await takeOver(file);
      await new Promise((sent) => response.writeHead(200, { "content-length": 1000 }).write("first", sent));
      return response;
    },
  };
}
