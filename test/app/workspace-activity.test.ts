/*
 * Feeds a workspace activity tracker with short scripts of signals and checks what comes out on
 * three sides: the state left in its map, the kinds of notification it emits and the changes it
 * publishes. Every script runs on a fresh tracker, whose signals act in order on the state the
 * earlier ones left. A separate table checks the decision whether a notification is due at all.
 */
import { shouldNotify } from "@main/app/activity/notify-decision";
import {
  createWorkspaceActivityTracker,
  type WorkspaceActivityTracker,
} from "@main/app/activity/workspace-activity";
import { expect, test, vi } from "vitest";

/**
 * Scripts speak about the workspace "w", so the default "front" leaves it in the background;
 * passing "w" makes it the active one.
 */
function createTracker(activeWorkspaceId = "front") {
  let time = 0;
  const notified: string[] = [];
  const onChange = vi.fn();
  const tracker = createWorkspaceActivityTracker({
    getActiveWorkspaceId: () => activeWorkspaceId,
    // Each reading moves the clock by one, so a time in the map tells which reading it came from.
    now: () => ++time,
    onChange,
    onNotify: ({ kind }) => notified.push(kind),
  });
  return { tracker, notified, onChange };
}

/** "start:a" is the start of a turn in runtime a of the workspace "w"; a number is its count of open dialogs. */
function play(tracker: WorkspaceActivityTracker, script: string): void {
  for (const step of script.split(" ")) {
    const [signal = "", runtimeId] = step.split(":");
    const target = runtimeId ? { runtimeId } : undefined;
    if (signal === "start") tracker.handleAgentStart("w", target);
    else if (signal === "end") tracker.handleAgentEnd("w", target);
    else if (signal === "exit") tracker.handleProcessExit("w", target);
    else if (signal === "seen") tracker.handleWorkspaceSeen("w");
    else if (signal === "removed") tracker.handleWorkspaceRemoved("w");
    else if (/^\d$/.test(signal)) tracker.handlePendingCounts(signal === "0" ? {} : { w: Number(signal) });
    else tracker.handleStatusChange("w", signal, target);
  }
}

// Columns are script, final state, notifications in order. In "2 3 0 1 start" the rise from 2 to 3
// announces nothing, but the 1 after a 0 does, hence two kinds. In "start:a start:b end:a" the end
// is announced while b keeps the state at "working".
test.each([
  ["start", "working", []],
  ["start end end", "completed", ["completed"]],
  ["error", "failed", ["failed"]],
  ["error starting", "failed", ["failed"]],
  ["error running", undefined, ["failed"]],
  ["error seen", undefined, ["failed"]],
  ["start stopped", undefined, []],
  ["start stopped exit", "failed", ["failed"]],
  ["start end stopped exit", "completed", ["completed"]],
  ["2 3 0 1 start", "needs-approval", ["needs-approval", "needs-approval"]],
  ["start 1 0", "working", ["needs-approval"]],
  ["start:a start:b end:a", "working", ["completed"]],
  ["start:a error:b end:a", "completed", ["failed", "completed"]],
  ["start:a end:a error:b", "failed", ["completed", "failed"]],
  ["start end:a", "completed", ["completed"]],
  ["start 1 removed", undefined, ["needs-approval"]],
])("in the background, %s leaves %s", (script, state, kinds) => {
  const { tracker, notified } = createTracker();
  play(tracker, script);
  expect(tracker.getMap().w?.state).toBe(state);
  expect(notified).toEqual(kinds);
});

test("the active workspace keeps no outcome, but its outcomes are still announced", () => {
  const { tracker, notified } = createTracker("w");
  play(tracker, "start end error");
  expect(tracker.getMap()).toEqual({});
  expect(notified).toEqual(["completed", "failed"]);
});

test("only a change of state is published", () => {
  const { tracker, onChange } = createTracker();
  play(tracker, "starting running start:a start:b");
  // Four signals, one publication: later ones that leave the state at "working" neither publish
  // again nor move `since` from 1.
  expect(onChange.mock.calls).toEqual([[{ w: { state: "working", since: 1 } }]]);
});

test.each([
  [{}, false],
  [{ windowFocused: false }, true],
  [{ eventWorkspaceId: "back" }, true],
  [{ eventWorkspaceId: "back", enabled: false }, false],
  [{ eventWorkspaceId: null, windowFocused: false }, false],
])("looking at the workspace concerned, except %j, notifies: %s", (difference, expected) => {
  // The case in which nothing is announced; each row overrides some of its fields.
  const looking = {
    enabled: true,
    windowFocused: true,
    eventWorkspaceId: "front",
    activeWorkspaceId: "front",
  };
  expect(shouldNotify({ ...looking, ...difference })).toBe(expected);
});
