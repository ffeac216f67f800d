// @vitest-environment happy-dom
import type { AppState } from "@renderer/store/app-state";
import { useAppStore } from "@renderer/store/app-store";
import { SubagentPanel } from "@renderer/subagents/subagent-panel";
import { SubagentProgress } from "@renderer/subagents/subagent-progress";
import type { MessagesView } from "@renderer/subagents/subagent-transcript";
import type { SubagentTask } from "@shared/subagents/subagent-task";
import type { SubagentTranscriptResult } from "@shared/subagents/transcript";
import type { TranscriptRef } from "@shared/subagents/transcript-ref";
import { show } from "@test/frame/fixtures";
import { act, fireEvent, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";

// Refreshing and lingering depend on timers, so the tests move the clock by hand.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Even with 0 ms this lets pending promises and due timers run, and act applies the resulting
 * renders before the next check.
 */
const pass = (ms = 0) => act(() => vi.advanceTimersByTimeAsync(ms));
const set = (state: Partial<AppState>) => act(async () => useAppStore.setState(state));
const text = () => document.body.textContent;

function task(id: string, fields: Partial<SubagentTask> = {}): SubagentTask {
  return {
    id,
    source: "quon",
    agent: id,
    label: "",
    status: "running",
    transcriptRef: { kind: "none" },
    ...fields,
  };
}

/**
 * The array is turned into text with commas, so the messages one and two show as [one,two].
 */
const Messages: MessagesView = ({ messages }) => `[${messages.map(({ content }) => content)}]`;

/**
 * nextCursor is the position that the following fetch should send. With reset the page replaces
 * the messages shown so far instead of adding to them.
 */
function page(content: string, nextCursor: number, reset = false): SubagentTranscriptResult {
  return { kind: "messages", messages: [{ role: "user", content }], nextCursor, reset };
}

type Reply = SubagentTranscriptResult | Promise<SubagentTranscriptResult>;

/** Shows a running subagent's transcript. The last reply is repeated. */
async function openTranscript(transcriptRef: TranscriptRef, ...replies: Reply[]) {
  const cursors: number[] = [];
  // push returns the new length, so the first call takes replies[0]. With two replies a third call
  // finds nothing at index 2 and gets the last one again.
  const getTranscript = async (_runtime: string, _ref: TranscriptRef, cursor: number) =>
    replies[cursors.push(cursor) - 1] ?? replies.at(-1);
  const subagentTasks = [task("a", { transcriptRef })];
  show(
    <SubagentPanel Messages={Messages} onClose={() => {}} />,
    { currentView: "chat", activeSessionRuntimeId: "rt", selectedSubagentTaskId: "a", subagentTasks },
    { subagents: { getTranscript } },
  );
  await pass();
  return cursors;
}

test("the strip holds what runs and what this turn started, and lingers a moment", async () => {
  const old = task("old", { status: "done" });
  show(<SubagentProgress />, { subagentTasks: [old] }, {});
  expect(text()).toBe("");
  // The old row is already in the list when the turn begins, so it is not counted as started by
  // it.
  await set({ isStreaming: true });
  const figures = { currentTool: "grep", toolCount: 3, tokens: 12_400, durationMs: 125_000 };
  await set({ subagentTasks: [old, task("new", figures)] });
  fireEvent.click(screen.getByRole("button", { expanded: false }));
  // The figures are shortened: 3 tools to 3t, 12,400 tokens to 12k, and 125,000 ms to 2m5s.
  expect(text()).toBe("1 subagent runningnew·grep3t · 12k · 2m5s");

  await set({ isStreaming: false, subagentTasks: [old, task("new", { status: "done" })] });
  // After 1100 ms the finished row still shows, and 100 ms later the strip is empty.
  await pass(1100);
  expect(text()).toContain("1 subagent done");
  await pass(100);
  expect(text()).toBe("");

  // A status text alone is enough to bring the strip back, and its terminal escape codes are not
  // shown.
  await set({ subagentTasks: [], extensionStatuses: { "subagent-slash": "\u001b[1mplanning\u001b[0m" } });
  fireEvent.click(screen.getByRole("button", { expanded: false }));
  expect(text()).toBe("1 subagent doneplanning");
});

test("the focus stays in the list when its row finishes", async () => {
  show(<SubagentPanel Messages={Messages} onClose={() => {}} />, { subagentTasks: [task("a")] }, {});
  // This button goes away once nothing is running, so the focus has to be moved to the one for
  // finished rows or it would be lost.
  screen.getByRole("button", { name: /^Running/ }).focus();
  await set({ subagentTasks: [task("a", { status: "done" })] });
  await pass();
  expect(document.activeElement).toBe(screen.getByRole("button", { name: "Finished 1" }));
});

test("pages are fetched one after another, only while the chat shows, and a failure keeps them", async () => {
  // The 15 seconds count from here, not from the fetch. The reply comes due while the page is on
  // the home view.
  const slow = new Promise<SubagentTranscriptResult>((resolve) =>
    setTimeout(resolve, 15_000, page("late", 7)),
  );
  const failed = { kind: "error", code: "failed" } as const;
  const ref = { kind: "quon", subagentId: "a" } as const;
  const cursors = await openTranscript(
    ref,
    page("one", 5),
    failed,
    slow,
    page("two", 9),
    page("anew", 1, true),
  );
  await pass(1000);
  expect(text()).toBe("aCould not refresh.[one]");
  await pass(9000);
  await set({ currentView: "home" });
  await pass(9000);
  // The failed fetch did not move the cursor, so 5 is sent again. While the slow reply is pending,
  // and while the chat is hidden, no further fetch starts.
  expect(cursors).toEqual([0, 5, 5]);

  await set({ currentView: "chat" });
  // "late" was dropped when the view changed; the fetch on return continues from the cursor of
  // page one.
  expect(text()).toBe("a[one,two]");
  await pass(1000);
  expect(text()).toBe("a[anew]");
});

// Without a childId the report covers the whole run, so the row becomes done and only 4 fetches
// are made. With one, the end of the run says nothing about the step, which keeps running and is
// fetched 11 times in the same period.
test.each([
  [undefined, "done", 4],
  ["step", "running", 11],
])("a background run that reports its end (step: %s) leaves its row %s", async (childId, status, fetches) => {
  const lines = [{ role: "assistant", kind: "toolCall", name: "bash", text: "ls" } as const];
  const cursors = await openTranscript(
    { kind: "oru-async", asyncId: "r", childId },
    { kind: "lines", lines, status: "done" },
  );
  await pass(20_000);
  expect([useAppStore.getState().subagentTasks[0]?.status, cursors.length]).toEqual([status, fetches]);
  // The same lines came with every reply but show once, so a reply of this kind replaces the text.
  // The leading "a" is the agent's name.
  expect(text()).toBe("abash: ls");
});

// "not-found" is tried again and finds the page a second later, whereas "unavailable" stays on
// view although a page would be ready.
test.each([
  ["not-found", "a[found]"],
  ["unavailable", "aTranscript not available."],
] as const)("after the error %s", async (code, shown) => {
  await openTranscript({ kind: "quon", subagentId: "a" }, { kind: "error", code }, page("found", 1));
  await pass(1000);
  expect(text()).toBe(shown);
});

test("a foreground subagent shows its progress until it has a session file", async () => {
  const cursors = await openTranscript({ kind: "oru-foreground" }, page("all", 0, true));
  expect(text()).toBe("aThe full transcript shows when this run finishes.");
  const transcriptRef = { kind: "oru-foreground", sessionFile: "/s" } as const;
  await set({ subagentTasks: [task("a", { status: "done", transcriptRef })] });
  await pass(9000);
  // The single fetch came after the session file was known: none was made before, and a finished
  // row isn't refreshed.
  expect([text(), cursors.length]).toEqual(["a[all]", 1]);
});
