// @vitest-environment happy-dom
// What becomes of a recording, on a scripted microphone.
import { useCopilotVoice } from "@renderer/assistant/voice/use-copilot-voice";
import { useAppStore } from "@renderer/store/app-store";
import type { CopilotAudio } from "@shared/assistant/copilot-audio";
import { act, cleanup, renderHook } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";

/**
 * Stands in for `MediaRecorder`, supporting one type at a time. The hook creates the recorder
 * itself, so `latest` is how a test reaches it.
 */
class FakeRecorder {
  static supported = "audio/mp4";
  static isTypeSupported = (type: string) => type === FakeRecorder.supported;
  static latest: FakeRecorder;
  state = "inactive";
  ondataavailable?: (event: { data: Blob }) => void;
  onerror?: () => void;
  onstop?: () => void;
  constructor() {
    FakeRecorder.latest = this;
  }
  start() {
    this.state = "recording";
  }
  /**
   * The last piece and `onstop` come in a microtask, after `stop` has returned, as a browser's
   * recorder also delivers them later. Each stop adds 2 bytes to what was heard.
   */
  stop() {
    this.state = "inactive";
    queueMicrotask(() => {
      this.hear(2);
      this.onstop?.();
    });
  }
  hear(size: number) {
    this.ondataavailable?.({ data: new Blob([new Uint8Array(size)]) });
  }
}

beforeEach(() => void vi.useFakeTimers());
// Unmounting comes first, while the fake clock that holds the hook's timers is still in place.
// `supported` is static, so a changed value would leak into the next test.
afterEach(() => {
  cleanup();
  vi.useRealTimers();
  FakeRecorder.supported = "audio/mp4";
});

/**
 * Mounts the hook with scripted browser and desktop globals. `microphone` and `host` are read at
 * the time of each call, so a test may swap `granted` or `transcribe` after mounting.
 */
function setUp() {
  const microphone = { open: 0, granted: Promise.resolve() };
  const sent: CopilotAudio[] = [];
  const host = { cancelled: [] as string[], transcribe: async () => ({ text: "Open home" }) };
  const texts: string[] = [];
  const places: boolean[] = [];
  vi.stubGlobal("MediaRecorder", FakeRecorder);
  vi.stubGlobal("speechSynthesis", { cancel() {} });
  vi.stubGlobal("oruDesktop", {
    copilotNavigation: {
      transcribe: (audio: CopilotAudio) => {
        sent.push(audio);
        return host.transcribe();
      },
      cancel: async (id: string) => void host.cancelled.push(id),
    },
  });
  async function getUserMedia() {
    await microphone.granted;
    microphone.open++;
    // Stopping the track sets the count to 0, which is how a test sees that the microphone was
    // released.
    return { getTracks: () => [{ stop: () => (microphone.open = 0) }] };
  }
  vi.stubGlobal("navigator", { mediaDevices: { getUserMedia } });
  function hear(text: string, isStillThere: boolean) {
    texts.push(text);
    places.push(isStillThere);
  }
  const hook = renderHook(({ open }) => useCopilotVoice(open, hear), { initialProps: { open: true } });
  // Even with 0 ms, the async advance lets settled promises run their callbacks inside `act`, so
  // the state is current when the caller asserts. `work` is not awaited, so a promise that it
  // returns may stay pending.
  const does = (work: () => unknown, ms = 0) =>
    act(async () => {
      work();
      await vi.advanceTimersByTimeAsync(ms);
    });
  const start = (ms?: number) => does(() => hook.result.current.start(), ms);
  return { microphone, sent, host, texts, places, hook, does, start, state: () => hook.result.current.state };
}

test("a question is transcribed when the user stops, or after twenty seconds", async () => {
  const { microphone, sent, host, texts, hook, does, start, state } = setUp();
  await start();
  expect([state(), microphone.open]).toEqual(["listening", 1]);
  await does(() => FakeRecorder.latest.hear(3));
  await does(() => hook.result.current.stop());
  expect([state(), microphone.open, texts]).toEqual(["idle", 0, ["Open home"]]);
  // The 3 bytes heard while recording and the 2 handed over on stop make 5.
  expect(sent[0]).toMatchObject({ mimeType: "audio/mp4", bytes: new Uint8Array(5) });

  host.transcribe = async () => ({ text: "" });
  await start(19_900);
  expect(state()).toBe("listening");
  // 19,900 ms and 200 ms pass the twenty-second limit, which ends the recording without a `stop`
  // from the test. An empty text is not handed to `hear`, so `texts` stays at 1.
  await does(() => {}, 200);
  expect([state(), sent.length, texts.length]).toEqual(["empty", 2, 1]);
  expect(host.cancelled).toEqual([]);
});

test("whatever comes after the user discarded the question, closed the panel or moved on is dropped", async () => {
  const { microphone, sent, host, texts, hook, does, start, state } = setUp();
  let grant = () => {};
  microphone.granted = new Promise((resolve) => {
    grant = resolve;
  });
  await start();
  expect(state()).toBe("requesting");
  await does(() => hook.result.current.cancel());
  // Permission arrives after the cancel, so the stream does open and has to be closed again at
  // once.
  await does(grant);
  expect([state(), microphone.open]).toEqual(["idle", 0]);

  await start();
  await does(() => useAppStore.setState({ currentView: "skills" }));
  expect([state(), microphone.open, sent.length]).toEqual(["idle", 0, 0]);

  let answer = (_: { text: string }) => {};
  host.transcribe = () =>
    new Promise((resolve) => {
      answer = resolve;
    });
  await start();
  await does(() => hook.result.current.stop());
  expect(state()).toBe("transcribing");
  // Closing the panel cancels the request at the host by its id, and the late answer must not
  // reach `hear`.
  await does(() => hook.rerender({ open: false }));
  await does(() => answer({ text: "late" }));
  expect([state(), texts]).toEqual(["idle", []]);
  expect(host.cancelled.at(-1)).toBe(sent[0]!.requestId);
});

test("a question that was spoken is heard out though the page changes, and says that it was asked elsewhere", async () => {
  const { host, texts, hook, does, start, state, places } = setUp();
  let answer = (_: { text: string }) => {};
  host.transcribe = () =>
    new Promise((resolve) => {
      answer = resolve;
    });
  await start();
  // From `stop` on, a page change no longer discards the question: it is still sent, and `hear`
  // gets `false` as its second argument.
  await does(() => {
    hook.result.current.stop();
    // Before the recorder has handed over its last piece.
    useAppStore.setState({ currentView: "diagnostics" });
  });
  expect(state()).toBe("transcribing");
  await does(() => answer({ text: "Where is it?" }));
  expect([state(), texts, places, host.cancelled]).toEqual(["idle", ["Where is it?"], [false], []]);
});

test("a failure releases the microphone and says so", async () => {
  const { microphone, sent, host, hook, does, start, state } = setUp();
  await start();
  // One byte past the limit fails while still recording, without waiting for a stop.
  await does(() => FakeRecorder.latest.hear(2_000_001));
  expect([state(), microphone.open, sent.length]).toEqual(["error", 0, 0]);

  host.transcribe = () => Promise.reject(new Error("Speech unavailable"));
  await start();
  await does(() => hook.result.current.stop());
  expect(state()).toBe("error");

  // The fake now refuses the types that the hook can use, so no recording can start.
  FakeRecorder.supported = "audio/wav";
  await start();
  expect([state(), microphone.open]).toEqual(["error", 0]);

  microphone.granted = Promise.reject(new Error("denied"));
  await start();
  expect(state()).toBe("error");
});
