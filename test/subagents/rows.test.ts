/*
 * Checks how reports about subagents become rows of one task list. Reports come as events of a
 * spawn tool, as a text widget of background runs and as Quon's progress, lifecycle and list
 * messages. The functions take the rows held so far and return the next ones, so the tests chain
 * them, feeding one result into the next call. Several sources can describe the same subagent, so
 * much of this is about which row gives way and which status stays.
 */
import { replaceOruAsyncRuns, tasksFromOruAsyncWidget } from "@shared/subagents/async-run-tasks";
import {
  applyQuonLifecycle,
  applyQuonProgress,
  applyQuonSubagentList,
  tasksFromQuonSubagents,
} from "@shared/subagents/quon-tasks";
import { applySubagentToolEvent, type SpawnToolEvent } from "@shared/subagents/spawn-tool-tasks";
import type { SubagentTask } from "@shared/subagents/subagent-task";
import { stripSubagentTasks } from "@shared/subagents/task-list";
import { describe, expect, test } from "vitest";

const START = { phase: "start", args: { agent: "reviewer", task: "review the diff" } } as const;

/**
 * Feeds the events in order, each applied to the rows left by the one before. An empty event {}
 * stands for the successful end of call c1.
 */
const afterTool = (rows: SubagentTask[], ...events: Partial<SpawnToolEvent>[]) =>
  events.reduce<SubagentTask[]>(
    (held, event) =>
      applySubagentToolEvent(held, {
        toolCallId: "c1",
        phase: "end",
        isError: false,
        source: "oru-subagents",
        ...event,
      }),
    rows,
  );
const summary = (rows: SubagentTask[] = []) =>
  rows.map(({ id, agent, status }) => `${id} ${agent} ${status}`);
/**
 * The unrelated first line shows that the snapshot is found by its prefix and not by its position.
 */
const widget = (...runs: object[]) =>
  tasksFromOruAsyncWidget([
    "other",
    `ORU_SUBAGENT_ASYNC_JSON:${JSON.stringify({ kind: "oru-subagents.async-status-snapshot", runs })}`,
  ]);

describe("a spawn tool", () => {
  // The first entry has no id and becomes c1:0, from the call and its index. The second has no
  // agent and takes "reviewer" from the start event.
  const two = {
    phase: "update",
    details: {
      progress: [
        { agent: "a", tool: "read" },
        { id: "x", status: "done" },
      ],
    },
  } as const;

  // A failing call turns only running rows to failed, so x stays done. A call that launched a
  // background run keeps its row running after the call itself has ended.
  test.each<[string, Partial<SpawnToolEvent>[], string[]]>([
    ["that ends", [START, {}], ["c1 reviewer done"]],
    ["that fails to spawn", [START, { isError: true }], []],
    ["that only manages", [{ phase: "start", args: { action: "list" } }], []],
    ["that turns out to manage", [START, { details: { mode: "management" } }], []],
    ["with two subagents", [START, two], ["c1:0 a running", "x reviewer done"]],
    ["that fails with one running", [START, two, { isError: true }], ["c1:0 a failed", "x reviewer done"]],
    [
      "whose last details still say running",
      [START, { details: { results: [{ status: "running" }] } }],
      ["c1:0 reviewer done"],
    ],
    ["that launches a background run", [START, { details: { asyncId: "run" } }], ["c1 reviewer running"]],
  ])("%s", (_name, events, rows) => {
    expect(summary(afterTool([], ...events))).toEqual(rows);
  });

  test("keeps its place among other rows, and the list when nothing changes", () => {
    // The update for c1 comes after c2 was added, yet its two rows take the place of c1 in front
    // of c2.
    const rows = afterTool([], START, { ...START, toolCallId: "c2" }, two);
    expect(rows.map(({ id }) => id)).toEqual(["c1:0", "x", "c2"]);
    // toBe compares identity: an update without news must return the very same array.
    expect(afterTool(rows, { phase: "update" })).toBe(rows);
    // Both ids are named for removal, but only x goes, because c1:0 is still running.
    expect(stripSubagentTasks(rows, new Set(["c1:0", "x"])).map(({ id }) => id)).toEqual(["c1:0", "c2"]);
  });

  test("gives way to the widget's rows of its run, whichever comes first", () => {
    const launch = { details: { asyncId: "run" } };
    const snapshot = widget({ id: "run", label: "reviewer" })!;
    expect(afterTool(snapshot, START, launch)).toEqual(snapshot);
    expect(replaceOruAsyncRuns(afterTool([], START, launch), snapshot)).toEqual(snapshot);
    // A run that the newer snapshot doesn't mention is kept beside the new one.
    expect(replaceOruAsyncRuns(snapshot, widget({ id: "next" })!)).toHaveLength(2);
  });
});

describe("the widget of background runs", () => {
  // The host step yields no row, and the plain step is only passed through to its child. That
  // leaves the leaves a and b.
  const children = [
    { kind: "host-step", id: "gate" },
    {
      kind: "step",
      children: [
        {
          id: "a",
          label: "diff",
          state: "complete",
          startedAt: 5,
          endedAt: 9,
          activity: { currentTool: "x" },
        },
      ],
    },
    { id: "b", label: "tester", activity: { currentTool: "bash", toolCount: 2 } },
  ];

  test("names its leaves by the run's label", () => {
    // The run's label is split at the comma and handed out in order: a gets "reviewer", b gets
    // "tester". The duration is 9 - 5 = 4, and b's own label is blank because it would repeat the
    // agent.
    const [first, second] = widget({ id: "run", label: "reviewer, tester", children })!;
    expect(first).toMatchObject({
      id: "run:a",
      agent: "reviewer",
      label: "diff",
      status: "done",
      durationMs: 4,
    });
    // The report still names a tool for a, but a finished row shows none.
    expect(first).not.toHaveProperty("currentTool");
    expect(second).toMatchObject({
      label: "",
      currentTool: "bash",
      transcriptRef: { asyncId: "run", childId: "b" },
    });
    // A shortened label can't name every leaf, so the leaves' own labels serve as agents.
    expect(summary(widget({ id: "run", label: "a, +1 more", children }))).toEqual([
      "run:a diff done",
      "run:b tester running",
    ]);
  });

  test("is walked to a limited depth, and counts only when it is well-formed", () => {
    const nest = (depth: number): object => ({
      id: `n${depth}`,
      children: depth < 20 ? [nest(depth + 1)] : [],
    });
    // The nesting goes down to n20, but the walk stops at n9 and makes that the one row.
    expect(widget(nest(0))?.map(({ id }) => id)).toEqual(["n0:n9"]);
    // No widget, broken JSON and a snapshot without its kind all give undefined, not an empty
    // list.
    for (const lines of [undefined, ["ORU_SUBAGENT_ASYNC_JSON:{"], ['ORU_SUBAGENT_ASYNC_JSON:{"runs":[]}']]) {
      expect(tasksFromOruAsyncWidget(lines)).toBeUndefined();
    }
  });
});

describe("Quon's reports", () => {
  // The 200 characters are cut to 160, and the negative count is dropped. Of the output the number
  // is left out, and the last five of the six strings remain.
  const progress = {
    task: "x".repeat(200),
    progress: { id: "s1", recentTools: ["read"], toolCount: -1, recentOutput: [1, ..."abcdef"] },
  };

  test("progress fills a row but never revives a finished one", () => {
    const running = applyQuonProgress([], progress);
    expect(running).toMatchObject([
      { label: "x".repeat(160), currentTool: "read", recentOutput: [..."bcdef"] },
    ]);
    expect(running[0]).not.toHaveProperty("toolCount");
    // "constructor" exists on every plain object by inheritance, so a careless lookup by status
    // would find something. As an unknown status it must change nothing.
    expect(applyQuonLifecycle(running, { id: "s1", status: "constructor" })).toBe(running);

    const done = applyQuonLifecycle(running, { id: "s1", status: "completed" });
    expect(done[0]).not.toHaveProperty("currentTool");
    expect(applyQuonProgress(done, progress)).toEqual(done);
  });

  test("its list replaces the rows guessed from the spawn tool", () => {
    const rows = applyQuonLifecycle(afterTool([], { ...START, source: "quon" }), {
      id: "s1",
      status: "aborted",
    });
    const listed = tasksFromQuonSubagents({
      subagents: [{ id: "s1" }, { id: "s2", agent: "scout", status: "partial" }, {}],
    });
    // The row c1 from the spawn tool and the entry without an id are gone. s1 is listed without a
    // status and stays stopped, as its lifecycle report left it, while "partial" counts as failed.
    expect(summary(applyQuonSubagentList(rows, listed))).toEqual(["s1 subagent stopped", "s2 scout failed"]);
  });
});
