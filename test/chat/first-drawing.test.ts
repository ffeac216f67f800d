// @vitest-environment happy-dom
import { awaitFirstDrawing, watchFirstDrawings } from "@renderer/chat/list/first-drawing";
import { useAppStore } from "@renderer/store/app-store";
import { expect, test, vi } from "vitest";

test("a conversation counts as drawn although its page is never idle", async () => {
  vi.stubGlobal("oruDesktop", { ui: { keepText: async () => true } });
  // Runs the callback only by its timeout, and not at all without one, like a page that never goes
  // idle.
  vi.stubGlobal("requestIdleCallback", (run: () => void, options?: IdleRequestOptions) => {
    if (options?.timeout) setTimeout(run, options.timeout);
  });
  watchFirstDrawings();
  const line = { role: "user" as const, content: "Hi", timestamp: 1 };
  const messages = ["a", "b"].map((id) => ({ ...line, id }));
  useAppStore.setState({ messages });
  expect(watchFirstDrawings()).toBe(true);
  await awaitFirstDrawing();
  // The last state may settle shortly after the wait has ended, hence the poll.
  await expect.poll(watchFirstDrawings).toBe(false);
});
