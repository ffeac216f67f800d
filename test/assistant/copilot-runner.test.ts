/*
 * Tests how a reply gives up on an engine that never gets ready, and how provider errors and model
 * ids are classified. The runtime is handed to createCopilotReply by a factory, so a fake one
 * takes the place of a real process, and time is moved by hand.
 */
import { createCopilotReply } from "@main/assistant/copilot-runner";
import { copilotModelError, isNonChatModel } from "@main/assistant/model-errors";
import type { OruRpcManager } from "@main/engine/oru-rpc-manager";
import { appLog } from "@main/log/app-log";
import { tempDir } from "@test/support/sandbox";
import { afterEach, expect, it, vi } from "vitest";

// Fake timers would otherwise stay in place for the test that follows.
afterEach(() => void vi.useRealTimers());

/** An engine that never gets ready. */
function stuckEngine() {
  // Does nothing until `start` is called, which swaps in the resolver of its own promise. Starting
  // therefore stays pending until someone stops the runtime.
  let stop = () => {};
  const start = vi.fn(
    () =>
      new Promise((resolve) => {
        stop = () => resolve({ status: "stopped" });
      }),
  );
  const runtime: Partial<Record<keyof OruRpcManager, unknown>> = {
    on() {},
    start,
    // Wrapped in a function so that the current value of `stop` is called, not the empty one from
    // before the start.
    stop: () => stop(),
    async stopAndWait() {},
    removeAllListeners() {},
  };
  return { start, runtime: runtime as unknown as OruRpcManager };
}

it.each(["time runs out", "the user stops it"])("the grants end at once when %s", async (reason) => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const { start, runtime } = stuckEngine();
  const revoke = vi.fn();
  const readAccess = { url: "", capability: "", revoke };
  const options = async () => ({ readAccess, engine: "quon" as const, cwd: tempDir() });
  const warn = vi.spyOn(appLog, "warn");
  const stopping = new AbortController();
  const reply = createCopilotReply(options, "/sefa-policy.js", () => runtime)("Hello", stopping.signal, {
    surface: null,
    onRead() {},
    onArtifact() {},
    hasReadPersonal: () => false,
  });
  // Keeps the rejection from being reported as unhandled before the expectation below looks at it;
  // `reply` itself still rejects.
  reply.catch(() => {});
  await vi.waitFor(() => expect(start).toHaveBeenCalled());
  expect(revoke).not.toHaveBeenCalled();
  if (reason === "time runs out") vi.advanceTimersByTime(120_000);
  else stopping.abort();
  // Nothing is awaited since the timer or the abort, so the grant must be revoked in that same
  // call and not after the engine has ended.
  expect(revoke).toHaveBeenCalled();
  await expect(reply).rejects.toThrow(reason === "time runs out" ? "timeout" : "aborted");
  expect(warn.mock.calls.some(([, , code]) => code === "timeout")).toBe(false);
});

it("knows a provider's refusals by their words", () => {
  // "port 4290" contains 429 but not as a number of its own. The 401 beside model_not_found gives
  // way to the more specific cause, and neither a line break nor capitals hide "has expired".
  const cases = {
    "status 429": "rateLimit",
    "You have hit your ChatGPT usage limit.": "rateLimit",
    "port 4290": "model",
    "HTTP 401: model_not_found": "modelConfiguration",
    "The credential has\nEXPIRED": "authentication",
    "out of cheese": "model",
  };
  for (const [text, code] of Object.entries(cases)) expect(copilotModelError(new Error(text))).toBe(code);
  // A prefix with the vendor doesn't hide "rerank", while "embedded-chat" still counts as a chat
  // model.
  const ids = ["text-embedding-3", "vendor/rerank", "deepseek-flash", "embedded-chat"];
  expect(ids.filter((id) => isNonChatModel({ id }))).toEqual(["text-embedding-3", "vendor/rerank"]);
});
