// @vitest-environment happy-dom
// The timing and the races of dictation, from the hook to the worker's door, on a scripted microphone and clock.
import "@renderer/voice/dictation-session";
import { useAppStore } from "@renderer/store/app-store";
import type { VoiceWorkerRequest } from "@renderer/voice/speech/worker-messages";
import { useVoiceDictation } from "@renderer/voice/use-voice-dictation";
import { useVoiceStatus } from "@renderer/voice/voice-status-store";
import { VOICE_MODELS } from "@shared/voice/voice-models";
import { act, cleanup, renderHook } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";

vi.mock("@renderer/voice/capture/capture-worklet?worker&url", () => ({ default: "worklet" }));
vi.mock("@renderer/util/time-slices", () => ({ nextTask: async () => {} }));

const RATE = 48_000;
const CHUNK_MS = 5;

interface Pass {
  audio: Float32Array;
  worker: FakeWorker;
  answer(reply: { text: string } | { error: string }): Promise<void>;
}

let passes: Pass[] = [];

class FakeWorker {
  terminated = false;
  onmessage?: (event: { data: object }) => void;
  onerror?: (event: Event) => void;
  postMessage({ id, audio }: VoiceWorkerRequest) {
    const answer = (reply: object) => act(async () => this.onmessage?.({ data: { id, ...reply } }));
    passes.push({ audio, worker: this, answer });
  }
  terminate() {
    this.terminated = true;
  }
}

afterEach(async () => {
  cleanup();
  for (const pass of passes) await pass.answer({ text: "" });
  passes = [];
  vi.useRealTimers();
  vi.restoreAllMocks();
});

async function setUp() {
  const microphone = { open: 0, asked: 0, granted: Promise.resolve(), worklet: async () => {} };
  const port: { onmessage?: (event: { data: Float32Array }) => void } = {};
  const node = { connect() {}, disconnect() {}, port };
  const status = {
    catalog: VOICE_MODELS,
    installed: [{ id: "whisper-base" }],
    selectedModel: "whisper-base",
    selectedPrecision: "int8",
  };
  vi.stubGlobal("oruDesktop", { voice: { status: async () => status } });
  vi.stubGlobal("Worker", FakeWorker);
  vi.stubGlobal(
    "AudioWorkletNode",
    class {
      port = port;
      disconnect() {}
    },
  );
  vi.stubGlobal(
    "AudioContext",
    class {
      sampleRate = RATE;
      audioWorklet = { addModule: () => microphone.worklet() };
      createMediaStreamSource = () => node;
      async close() {}
    },
  );
  async function getUserMedia() {
    microphone.asked++;
    await microphone.granted;
    microphone.open++;
    return { getTracks: () => [{ stop: () => microphone.open-- }] };
  }
  vi.stubGlobal("navigator", { mediaDevices: { getUserMedia } });
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval", "performance"] });

  const heard: string[] = [];
  const { result, unmount } = renderHook(() =>
    useVoiceDictation({
      onStart: () => heard.push("start"),
      onInterim: (text) => heard.push(`interim ${text}`),
      onFinal: (text) => heard.push(`final ${text}`),
    }),
  );
  const settle = (action: () => void) =>
    act(async () => {
      action();
      await vi.dynamicImportSettled();
    });
  await settle(() => {});

  const play = (level: number) => (ms: number) =>
    settle(() => {
      for (let played = 0; played < ms; played += CHUNK_MS) {
        port.onmessage?.({ data: new Float32Array((RATE * CHUNK_MS) / 1000).fill(level) });
        vi.advanceTimersByTime(CHUNK_MS);
      }
    });
  const run = (command: "toggle" | "hold" | "release" | "cancel") => settle(result.current[command]);
  return { result, unmount, microphone, heard, run, settle, speak: play(0.1), pause: play(0) };
}

const passLengths = () => passes.map(({ audio }) => audio.length / 16_000);

test("each stretch is transcribed once, at its pause, and a long silence ends with no further pass", async () => {
  const { result, microphone, heard, run, speak, pause } = await setUp();
  await run("toggle");
  await speak(1000);
  await pause(500);
  expect(passLengths()).toEqual([]);
  await pause(250);
  // Speech goes on while the pass runs; its pause waits for that pass.
  await speak(1000);
  await pause(1000);
  expect(passLengths()).toEqual([1.75]);
  await passes[0]!.answer({ text: " one " });
  await pause(250);
  await passes[1]!.answer({ text: "two" });
  await pause(6500);
  expect(result.current.phase).toBe("recording");
  await pause(250);
  expect(passLengths()).toEqual([1.75, 2.25]);
  // Each begins with its own second of speech, and is silent from there on.
  expect(passes.map(({ audio }) => [audio.indexOf(0), audio.findLastIndex(Boolean)])).toEqual([
    [16_000, 15_999],
    [16_000, 15_999],
  ]);
  expect(heard).toEqual(["start", "interim one", "interim one two", "final one two"]);
  expect([result.current.phase, microphone.open]).toEqual(["idle", 0]);
});

test.each(["toggle", "hold"] as const)("started by %s, it lasts a minute at most", async (command) => {
  const { result, microphone, run, speak, pause } = await setUp();
  await run(command);
  // Silence ends it only after speech, and never while the key is held.
  if (command === "hold") await speak(250);
  await pause(59_500);
  expect(result.current.phase).toBe("recording");
  await pause(500);
  expect([result.current.phase, microphone.open]).toEqual(["transcribing", 0]);
  expect(passLengths()).toEqual([command === "hold" ? 1 : 60]);
});

test("it is silent until the first word, however short that is", async () => {
  const { result, run, speak, pause } = await setUp();
  await run("toggle");
  await pause(1000);
  expect(result.current.isSilent()).toBe(true);
  await speak(100);
  await pause(150);
  expect(result.current.isSilent()).toBe(false);
  await run("cancel");
});

test("after a failed pass, a new worker gets all the speech at the end", async () => {
  const { result, heard, run, speak, pause } = await setUp();
  await run("toggle");
  await speak(250);
  await pause(750);
  await passes[0]!.answer({ error: "bad file" });
  await speak(250);
  await pause(750);
  await run("toggle");
  await run("toggle");
  expect(passLengths()).toEqual([1, 2]);
  expect(passes.map(({ worker }) => worker.terminated)).toEqual([true, false]);
  await passes[1]!.answer({ text: "all" });
  expect(heard).toEqual(["start", "final all"]);
  expect(result.current).toMatchObject({ phase: "idle", error: "bad file" });
});

test("a worker that dies fails its pass", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const { result, run, speak, settle } = await setUp();
  await run("toggle");
  await speak(250);
  await run("toggle");
  await settle(() => passes[0]!.worker.onerror?.(new Event("error")));
  expect(result.current).toMatchObject({ phase: "idle", error: "Voice worker failed" });
});

test("the text of a cancelled dictation never arrives, nor does it end the next one", async () => {
  const { result, heard, run, speak } = await setUp();
  await run("toggle");
  await speak(250);
  await run("toggle");
  await run("cancel");
  await run("toggle");
  await passes[0]!.answer({ text: "late" });
  expect(heard).toEqual(["start", "start"]);
  expect(result.current.phase).toBe("recording");
});

test.each([
  ["release", ["start", "final "]],
  ["cancel", []],
] as const)("a %s while the microphone opens closes it as soon as it is open", async (command, expected) => {
  const { result, microphone, heard, run, settle } = await setUp();
  let grant = () => {};
  microphone.granted = new Promise((resolve) => {
    grant = resolve;
  });
  await run("hold");
  await run("hold");
  await run(command);
  await settle(grant);
  expect(heard).toEqual(expected);
  expect([result.current.phase, microphone.asked, microphone.open]).toEqual(["idle", 1, 0]);
});

test.each(["view", "window", "composer"])(
  "out of sight with its %s, the microphone closes, and what was said still arrives",
  async (out) => {
    const { microphone, heard, run, speak, settle, unmount } = await setUp();
    useAppStore.setState({ currentView: "chat" });
    await run("toggle");
    await speak(250);
    await settle(() => {
      if (out === "view") useAppStore.setState({ currentView: "home" });
      if (out === "composer") unmount();
      if (out !== "window") return;
      vi.spyOn(document, "hidden", "get").mockReturnValue(true);
      document.dispatchEvent(new Event("visibilitychange"));
    });
    expect(microphone.open).toBe(0);
    await passes[0]!.answer({ text: "so far" });
    expect(heard).toEqual(["start", "final so far"]);
  },
);

test("the microphone is closed when the worklet fails, the model is removed, or the composer goes", async () => {
  const { result, unmount, microphone, run, speak, settle } = await setUp();
  microphone.worklet = () => Promise.reject(new Error("no worklet"));
  await run("toggle");
  expect([result.current.error, microphone.open]).toEqual([expect.stringContaining("no worklet"), 0]);

  microphone.worklet = async () => {};
  await run("toggle");
  const { status } = useVoiceStatus.getState();
  await settle(() => useVoiceStatus.setState({ status: { ...status!, installed: [] } }));
  await speak(250);
  expect([result.current.phase, result.current.error, microphone.open]).toEqual(["idle", null, 0]);

  await settle(() => useVoiceStatus.setState({ status }));
  await run("toggle");
  expect(microphone.open).toBe(1);
  unmount();
  expect(microphone.open).toBe(0);
});
