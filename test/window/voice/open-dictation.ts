import { startSpeechHub } from "@test/stand-ins/speech/hub";
import { browserThatHears } from "@test/stand-ins/speech/microphone";
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { openChat } from "../composer/open-chat";

export const SET_UP = "Set up voice dictation in Settings";
export const START = "Start voice dictation";
export const STOP = "Stop and insert text";
/** Each new worker compiles the speech runtime, which takes a busy machine long. */
export const PATIENTLY = { timeout: 90_000 };

const SECONDS_OF_A_RECORDING = 60;
/** Half a second or so. */
const CHUNKS_OF_A_PHRASE = 200;

/** Looks on while the page opens microphones and gets their sound. */
export async function watchMicrophones(page: Page) {
  const watch = await page.evaluateHandle(() => {
    const watch = { tracks: [] as MediaStreamTrack[], chunks: 0 };
    const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
    navigator.mediaDevices.getUserMedia = async (constraints) => {
      const stream = await open(constraints);
      watch.tracks.push(...stream.getTracks());
      return stream;
    };
    window.AudioWorkletNode = class extends AudioWorkletNode {
      constructor(...args: ConstructorParameters<typeof AudioWorkletNode>) {
        super(...args);
        this.port.addEventListener("message", () => watch.chunks++);
      }
    };
    return watch;
  });
  const chunks = () => watch.evaluate(({ chunks }) => chunks);
  return {
    /** The state of each microphone so far: "live" or "ended". */
    microphones: () => watch.evaluate(({ tracks }) => tracks.map(({ readyState }) => readyState)),
    async recordPhrase() {
      const before = await chunks();
      await expect.poll(chunks, PATIENTLY).toBeGreaterThan(before + CHUNKS_OF_A_PHRASE);
    },
  };
}

/** An empty chat in a window that has a hub, a microphone that hears speech and silence in turn, and no model yet. */
export async function openDictation(hears = [SECONDS_OF_A_RECORDING], env?: NodeJS.ProcessEnv) {
  const hub = await startSpeechHub();
  const chat = await openChat({
    env: { ...env, ...hub.env, ORU_DESKTOP_BROWSER: browserThatHears(...hears) },
  });
  const { page, button } = chat;
  const { microphones, recordPhrase } = await watchMicrophones(page);

  async function backToChat() {
    await chat.press("Control+n");
    await chat.box.click();
  }

  return {
    ...chat,
    hub,
    microphones,
    recordPhrase,
    backToChat,
    /** Installs and selects past the settings, and has the composer notice. */
    async useModel(modelId: string, precision: "int8" | "fp16" = "int8") {
      await page.evaluate(
        async (request) => {
          await oruDesktop.voice.install(request);
          await oruDesktop.voice.select(request);
        },
        { modelId, precision },
      );
      await button("Home").click();
      await backToChat();
      // Dictation is offered once the new session's engine runs.
      await button(START).click({ trial: true });
    },
    /** One phrase, from click to click, until it is transcribed. */
    async dictate() {
      await button(START).click();
      await recordPhrase();
      await button(STOP).click();
      await button(START).waitFor(PATIENTLY);
    },
  };
}
