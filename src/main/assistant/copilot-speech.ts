// Turns a spoken question into text, at a service outside the application.
import { fetchDirect } from "@main/util/direct-fetch";
import { LOOPBACK_HOSTS, outsideAddress } from "@main/util/outside-addresses";
import { readBounded } from "@main/util/read-bounded";
import { withTimeLimit } from "@main/util/time-limit";
import type { CopilotAudio } from "@shared/assistant/copilot-audio";
import type { NavigationStatus } from "@shared/assistant/copilot-navigation";
import { z } from "zod";

const TIMEOUT_MS = 15_000;
const MAX_REPLY_BYTES = 64_000;

const transcript = z.object({ text: z.string().max(8_000) });

export interface CopilotSpeechConfig {
  url: string;
  /** As the service calls its speech model. */
  model: string;
  key?: string;
  provider: "selfhost" | "openai";
}

/** The user's own service when there is one, else the public one when there is a key for it. */
export function speechConfig(env: NodeJS.ProcessEnv = process.env): CopilotSpeechConfig | null {
  const address =
    env.ORU_DESKTOP_STT_URL ||
    (env.WHISPER_SERVER_URL && `${env.WHISPER_SERVER_URL.replace(/\/$/, "")}/v1/audio/transcriptions`);
  if (address) {
    const key = env.ORU_DESKTOP_STT_API_KEY || undefined;
    return {
      url: ownEndpoint(address, key !== undefined),
      model: env.ORU_DESKTOP_STT_MODEL || "whisper-1",
      key,
      provider: "selfhost",
    };
  }
  if (!env.OPENAI_API_KEY) return null;
  return {
    url: outsideAddress("transcription"),
    model: "gpt-transcribe",
    key: env.OPENAI_API_KEY,
    provider: "openai",
  };
}

function ownEndpoint(address: string, hasKey: boolean): string {
  if (!URL.canParse(address)) throw new Error("Invalid speech endpoint");
  const url = new URL(address);
  const isPlain = !url.username && !url.password && !url.search && !url.hash;
  if (!isPlain || !["https:", "http:"].includes(url.protocol)) throw new Error("Invalid speech endpoint");
  const isLocal = LOOPBACK_HOSTS.includes(url.hostname);
  if (hasKey && url.protocol !== "https:" && !isLocal) throw new Error("Speech credentials require HTTPS");
  return url.href;
}

/** One recording at a time; a new one replaces it. */
export class CopilotSpeech {
  private active: { id: string; controller: AbortController } | null = null;

  constructor(
    private readonly config: CopilotSpeechConfig | null,
    private readonly transport: typeof fetch = fetch,
  ) {}

  get provider(): NavigationStatus["speech"] {
    return this.config?.provider ?? "unconfigured";
  }

  /** Every failure sounds the same, so that nothing of the service's own words is passed on. */
  async transcribe(audio: CopilotAudio): Promise<{ text: string }> {
    const { config } = this;
    if (!config) throw new Error("Speech unavailable");
    this.cancel();
    const running = { id: audio.requestId, controller: new AbortController() };
    this.active = running;
    const ask = (signal: AbortSignal) => this.ask(config, audio, signal);
    try {
      return { text: await withTimeLimit(TIMEOUT_MS, running.controller.signal, ask) };
    } catch {
      throw new Error("Speech unavailable");
    } finally {
      if (this.active === running) this.active = null;
    }
  }

  /** Without an id, whatever is running. */
  cancel(id?: string): void {
    if (id !== undefined && id !== this.active?.id) return;
    this.active?.controller.abort();
    this.active = null;
  }

  private async ask(
    { url, model, key }: CopilotSpeechConfig,
    audio: CopilotAudio,
    signal: AbortSignal,
  ): Promise<string> {
    const body = new FormData();
    const file = new Blob([audio.bytes], { type: audio.mimeType });
    body.append("file", file, `command.${extensionOf(audio.mimeType)}`);
    body.append("model", model);
    const headers = key ? { authorization: `Bearer ${key}` } : undefined;
    // Another address must get neither the key nor the voice.
    const response = await fetchDirect(url, { method: "POST", body, headers, signal }, this.transport);
    if (!response.ok) {
      await response.body?.cancel();
      throw new Error(`The speech service answered ${response.status}.`);
    }
    const reply = await readBounded(response, MAX_REPLY_BYTES);
    signal.throwIfAborted();
    return transcript.parse(JSON.parse(String(reply))).text.trim();
  }
}

const extensionOf = (mimeType: string): string =>
  ["ogg", "wav", "mp4"].find((kind) => mimeType.includes(kind)) ?? "webm";
