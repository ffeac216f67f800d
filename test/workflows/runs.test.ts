import { appendFileSync, cpSync, mkdirSync, symlinkSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { appLog } from "@main/log/app-log";
import { normalizeHistory } from "@main/workflows/agent-history";
import { createPersistedSessionReader } from "@main/workflows/persisted-session-cache";
import { workflowProjectKey } from "@main/workflows/workflow-paths";
import { hostWithWorkspace } from "@test/store/page";
import { tempDir } from "@test/support/sandbox";
import { describe, expect, test, vi } from "vitest";
import { runsDirectory, writeAgentSession, writeRun } from "../stand-ins/engine/workflow-store.js";

async function monitor(folder?: string) {
  const world = await hostWithWorkspace({ folder });
  const { workflows } = world.host.bridge;
  return {
    ...world,
    workflows,
    runs: runsDirectory("oru", world.folder),
    get: (runId: string) => workflows.getRun(world.workspace.id, runId),
    ids: async () => (await workflows.list()).map(({ runId }) => runId),
  };
}

const uuidOf = (sessionFile: string) => /_([^_]+)\.jsonl$/.exec(sessionFile)![1];

describe("finding projects", () => {
  test("a project's key is the extension's", () => {
    expect(workflowProjectKey("/srv/My App")).toBe("my-app-4b739b7c6f4f");
    expect(workflowProjectKey("/")).toMatch(/^project-[0-9a-f]{12}$/);
  });

  test.each(["oru", "quon"] as const)("%s projects that are no workspace are listed too", async (kind) => {
    const { engine, workflows } = await monitor();
    engine.pastSession({ kind, cwd: "/srv/By Header" });
    // Both share one session folder, whose newest file names only the second.
    const older = engine.pastSession({ kind, cwd: "/srv/by-run", time: 1000 });
    engine.pastSession({ kind, cwd: "/srv/by/run" });
    writeRun(runsDirectory(kind, "/srv/By Header"), { runId: "a", updatedAt: "2030-01-03" });
    writeRun(runsDirectory(kind, "/srv/by-run"), {
      runId: "b",
      updatedAt: "2030-01-02",
      sessionId: uuidOf(older),
    });
    const lost = runsDirectory(kind, "/srv/Lost One");
    writeRun(lost, { runId: "c", updatedAt: "2030-01-01", sessionId: uuidOf(older) });
    writeRun(join(lost, "../../Upper-0123456789ab/runs"), { runId: "ignored" });

    const listed = await workflows.list();
    expect(listed.map(({ workspaceName, cwd }) => [workspaceName, cwd])).toEqual([
      ["By Header", "/srv/By Header"],
      ["by-run", "/srv/by-run"],
      ["lost-one", dirname(lost)],
    ]);
    const workspaceId = `workflow-${workflowProjectKey("/srv/Lost One")}`;
    expect(await workflows.getRun(workspaceId, "c")).toMatchObject({ workspaceId, runId: "c" });
  });

  test("a workspace whose path was decoded wrongly keeps its id and gets its real folder", async () => {
    const parent = tempDir();
    mkdirSync(join(parent, "my/app"), { recursive: true });
    const { engine, workflows, workspace } = await monitor(join(parent, "my/app"));
    const cwd = join(parent, "my-app");
    engine.pastSession({ cwd });
    writeRun(runsDirectory("oru", cwd), { runId: "r" });
    expect(await workflows.list()).toMatchObject([
      { workspaceId: workspace.id, workspaceName: "my-app", cwd },
    ]);
  });
});

describe("run files", () => {
  test("the list is newest first, follows changes, and passes over whatever is no run", async () => {
    const { runs, folder, ids, workflows } = await monitor();
    const inProject = join(folder, ".oru/workflows/runs");
    writeRun(inProject, { runId: "old", workflowName: "hidden" });
    writeRun(inProject, { runId: "no-time", updatedAt: "soon" });
    symlinkSync("/dev/zero", join(inProject, "endless.json"));
    expect(await ids()).toEqual(["old", "no-time"]);

    writeRun(runs, { runId: "old", updatedAt: "2020-01-01" });
    writeRun(runs, { runId: "new", status: "cancelled" });
    writeRun(runs, { runId: "incomplete", updatedAt: undefined });
    writeFileSync(join(runs, "cut.json"), '{"runId": "cut", ');
    expect(await workflows.list()).toMatchObject([
      { runId: "new", status: "unknown" },
      { runId: "old", workflowName: "review" },
      { runId: "no-time" },
    ]);
    writeRun(runs, { runId: "cut", updatedAt: "2999-01-01" });
    expect(await ids()).toEqual(["cut", "new", "old", "no-time"]);
  });

  test("a detail trusts no field", async () => {
    const { runs, get, workspace, folder } = await monitor();
    const times = { startedAt: "then", updatedAt: "now" };
    writeRun(runs, {
      ...times,
      runId: "r",
      phases: ["a", 1, ""],
      args: null,
      result: { ok: true },
      script: 7,
      tokenUsage: { input: 1, output: 2 },
      logs: Array.from({ length: 250 }, (_, line) => `${line}`),
      agents: [
        { id: 1, label: "one", status: "blocked", result: null, resultPreview: "short", history: [{}, 3] },
        { id: "2", label: "two" },
        { id: 3, label: "" },
        null,
      ],
    });
    expect(await get("r")).toStrictEqual({
      ...times,
      workspaceId: workspace.id,
      workspaceName: "alpha",
      cwd: folder,
      runId: "r",
      workflowName: "review",
      status: "completed",
      phases: ["a", ""],
      argsText: "null",
      resultText: '{\n  "ok": true\n}',
      logs: Array.from({ length: 200 }, (_, line) => `${line + 50}`),
      agents: [
        {
          id: 1,
          label: "one",
          status: "queued",
          hasHistory: true,
          resultPreview: "short",
          resultText: "short",
          history: [{ role: "system", kind: "text", text: "" }],
          transcriptSource: "run-history",
          transcriptComplete: false,
        },
      ],
    });
  });

  test("a file that a project brings can't swamp the host or the page", async () => {
    const { folder, get, ids } = await monitor();
    const runs = join(folder, ".oru/workflows/runs");
    writeRun(runs, { runId: "huge", script: "x".repeat(33_554_432) });
    // Every agent that repeats an id is sent with the label of the first.
    const agents = [{ id: 1, label: "x".repeat(10_000) }, ...Array(5000).fill({ id: 1 })];
    writeRun(runs, { runId: "many", agents, phases: Array(5000).fill("") });
    // A regular file of no size, and of no end.
    symlinkSync("/proc/self/pagemap", join(runs, "endless.json"));
    expect(await ids()).toEqual(["many"]);
    await expect(get("huge")).rejects.toThrow("Workflow run not found");
    const run = await get("many");
    expect([run.agents.length, run.phases.length, run.agents[1]?.label.length]).toEqual([2000, 200, 1000]);
  });

  test("a backup stands in for a file being rewritten; a path or an id of both engines finds nothing", async () => {
    const { runs, get, folder } = await monitor();
    const file = writeRun(runs, { runId: "r" });
    cpSync(file, `${file}.bak`);
    writeFileSync(file, "{");
    expect((await get("r")).runId).toBe("r");
    await expect(get("../runs/r")).rejects.toThrow("Workflow run not found");
    writeRun(runsDirectory("quon", folder), { runId: "r" });
    await expect(get("r")).rejects.toThrow("Workflow run not found");
  });
});

describe("the agents' own sessions", () => {
  const planner = { id: 1, label: "planner", prompt: "Plan it" };
  const other = { id: 2, label: "other" };

  // Each session is [run id, label, prompt]; the last value is the index of the planner's, if any.
  test.each<[string, object[], [string, string, string][], number | undefined]>([
    [
      "its label",
      [other],
      [
        ["r10", "planner", "Plan it"],
        ["r1", "planner", "x"],
      ],
      1,
    ],
    [
      "label and prompt",
      [other],
      [
        ["r1", "planner", "x"],
        ["r1", "planner", "So: Plan it"],
      ],
      1,
    ],
    [
      "neither of two alike",
      [other],
      [
        ["r1", "planner", "Plan it"],
        ["r1", "planner", "Plan it"],
      ],
      undefined,
    ],
    [
      "its prompt",
      [other],
      [
        ["r1", "a", "Plan it"],
        ["r1", "b", "x"],
      ],
      0,
    ],
    ["being the only agent", [], [["r1", "a", "x"]], 0],
    ["no guess among several", [other], [["r1", "a", "x"]], undefined],
  ])("an agent's session is told by %s", async (_, others, sessions, expected) => {
    const { runs, get, folder } = await monitor();
    writeRun(runs, { runId: "r1", agents: [planner, ...others] });
    for (const [index, [runId, label, prompt]] of sessions.entries()) {
      // Long enough for the prompt to lie before the window of the transcript.
      writeAgentSession(runId, label, { cwd: folder, messages: [prompt, ...Array(160).fill(`${index}`)] });
    }
    const [agent] = (await get("r1")).agents;
    expect([agent?.transcriptSource, agent?.history[0]?.text]).toEqual(
      expected === undefined ? ["none", undefined] : ["persisted-session", `${expected}`],
    );
  });

  test("a transcript has an entry for each block, and grows with its file", async () => {
    const { get, folder } = await monitor();
    writeRun(runsDirectory("quon", folder), { runId: "r1", agents: [planner] });
    const call = { type: "toolCall", name: "read", arguments: {} };
    const content = [{ type: "thinking", thinking: "Hm" }, { type: "text", text: "" }, call];
    const messages = [{ content: "Plan it" }, { content }];
    const file = writeAgentSession("r1", "planner", { kind: "quon", cwd: folder, messages });
    const history = async () => (await get("r1")).agents[0]?.history;
    expect(await history()).toMatchObject([
      { role: "user", kind: "text", text: "Plan it" },
      { role: "assistant", kind: "thinking", text: "Hm" },
      { kind: "toolCall", toolName: "read", text: JSON.stringify(call, null, 2) },
    ]);
    const message = { role: "toolResult", toolName: "read", isError: true, content: "No" };
    appendFileSync(file, `${JSON.stringify({ type: "message", message })}\n{"type":`);
    expect((await history())?.[3]).toMatchObject({ kind: "toolResult", text: "No", isError: true });
  });

  test("only the newest 200 files are searched, which is logged once", async () => {
    const { runs, get, folder, engine } = await monitor();
    const warn = vi.spyOn(appLog, "warn").mockImplementation(() => {});
    writeRun(runs, { runId: "r1", agents: [planner] });
    writeAgentSession("r1", "planner", { cwd: folder, messages: ["Plan it"], time: 5000 });
    for (let count = 0; count < 200; count++) engine.pastSession({ cwd: folder });
    await get("r1");
    expect((await get("r1")).agents[0]?.transcriptSource).toBe("none");
    expect(warn.mock.calls.map(([, message]) => message)).toEqual([
      "Transcript scan covered the 200 newest of 201 session files",
    ]);
  });

  test("a history is the newest 150 entries, as far as its budget reaches", () => {
    const entries = (count: number, length: number) =>
      Array.from({ length: count }, (_, id) => ({ id: `${id}`, text: "x".repeat(length) }));
    expect(normalizeHistory(entries(400, 1))[0]?.id).toBe("250");
    expect(
      normalizeHistory(entries(150, 30_000))
        .map(({ id }) => id)
        .join(""),
    ).toBe("01234567");
  });

  test("parsed sessions are kept within the budget, the least recently used going first", async () => {
    const session = () => writeAgentSession("r", "a", { cwd: "/srv/x", messages: ["x".repeat(10_000)] });
    const [a, b, c] = [session(), session(), session()];
    const read = createPersistedSessionReader(100_000);
    const [firstA, firstB] = [await read(a), await read(b)];
    await read(a);
    await read(c);
    expect(await read(a)).toBe(firstA);
    expect(await read(b)).not.toBe(firstB);
    appendFileSync(a, " ".repeat(4_194_304));
    expect(await read(a)).toBeNull();
  });
});
