import { existsSync, rmSync } from "node:fs";
import type { SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import { startEngineHost } from "@test/engine/engine-host";
import { isRunning } from "@test/engine/is-running";
import type { EngineScript } from "@test/support/engine-script";
import { tempDir } from "@test/support/sandbox";
import { describe, expect, test } from "vitest";

const SLOW_START = { start: { hold: "ready" } };
const SLOW_END = { start: { ignoreTerm: true } };

async function setUp(script: EngineScript = {}) {
  const settings = { permissionMode: "trusted", defaultModel: "stub-small" } as const;
  const host = await startEngineHost({ script, settings });
  const { bridge, engine, workspace } = host;
  const latest = new Map<string, SessionRuntimeInfo>();
  bridge.onSessionRuntime((snapshot) => latest.set(snapshot.runtimeId, snapshot));
  const now = ({ runtimeId }: SessionRuntimeInfo) => latest.get(runtimeId)!;
  const spawned = (count: number) => expect.poll(() => engine.processes()).toHaveLength(count);
  return {
    ...host,
    now,
    spawned,
    async started(tab: SessionRuntimeInfo) {
      await expect.poll(() => now(tab).sessionId).toBeTruthy();
      return now(tab);
    },
    async startingTask() {
      const task = await bridge.session.launchTask({ workspaceId: workspace.id, prompt: "Do it" });
      await spawned(1);
      return task;
    },
    prompted: () => engine.processes().filter(({ received }) => received.some(({ message }) => message)),
  };
}

describe("a task that is still starting", () => {
  test("runs in the mode chosen meanwhile", async () => {
    const { bridge, engine, startingTask, prompted, turnsEnded } = await setUp(SLOW_START);
    await startingTask();
    await bridge.settings.save({ permissionMode: "plan-readonly" });
    engine.release("ready");
    await turnsEnded(1);
    expect(prompted()).toMatchObject([
      { env: { ORU_DESKTOP_PERMISSION_MODE: "plan-readonly" }, argv: expect.arrayContaining(["stub-small"]) },
    ]);
  });

  test.each(["a change of trust", "a restart"])("keeps its prompt through %s", async (cause) => {
    const { bridge, engine, now, spawned, startingTask, prompted, turnsEnded } = await setUp(SLOW_START);
    const task = await startingTask();
    const restarted =
      cause === "a restart" ? bridge.oru.restart() : bridge.permissionRules.setWorkspaceTrust(true);
    await spawned(2);
    expect(now(task).activity).toBe("working");
    engine.release("ready");
    await Promise.all([restarted, turnsEnded(1)]);
    expect(prompted()).toMatchObject([
      { pid: engine.processes()[1]!.pid, argv: expect.arrayContaining(["stub-small"]) },
    ]);
  });

  test("is called off by Stop, which doesn't wait for the engine", async () => {
    const { bridge, engine, now, startingTask, turnsEnded } = await setUp(SLOW_START);
    const task = await startingTask();
    expect(await bridge.commands.abort()).toMatchObject({ success: true });
    expect(now(task).activity).toBeNull();
    const next = bridge.commands.prompt("Next");
    engine.release("ready");
    await Promise.all([next, turnsEnded(1)]);
    expect(engine.received("prompt")).toMatchObject([{ message: "Next" }]);
  });
});

describe("Stop", () => {
  test("holds while a prompt waits for the restart into a new mode", async () => {
    const { bridge, engine, spawned, turnsEnded } = await setUp();
    await bridge.oru.start();
    engine.script(SLOW_START);
    await bridge.settings.save({ permissionMode: "ask-edits" });
    const stopped = bridge.commands.prompt("Stopped");
    await spawned(2);
    await bridge.commands.abort().catch(() => {});
    engine.release("ready");
    expect(await stopped).toMatchObject({ success: false });

    await bridge.commands.prompt("Next");
    await turnsEnded(1);
    expect(engine.received("prompt")).toMatchObject([{ message: "Next" }]);
  });

  test("never gets ahead of the prompt sent just before it, nor takes the one after it", async () => {
    const { bridge, engine } = await setUp();
    await bridge.oru.start();
    const { prompt, abort } = bridge.commands;
    await Promise.all([prompt("Stopped"), abort(), prompt("Next")]);
    const told = engine.received().filter(({ type }) => type === "prompt" || type === "abort");
    expect(told).toMatchObject([{ type: "abort" }, { message: "Next" }]);
  });
});

describe("while an engine takes its time to end", () => {
  test("a session that is being deleted can't be opened again", async () => {
    const { bridge, engine, workspace, started } = await setUp(SLOW_END);
    const path = engine.pastSession({ cwd: workspace.path, messages: ["Hi", "Hello"] });
    const { pid } = await started(await bridge.session.switch(path));
    const deleted = bridge.session.delete(path);
    await expect.poll(() => engine.processes()[0]?.signals).toContain("SIGTERM");

    await expect(bridge.session.switch(path)).rejects.toThrow("must point to an existing Oru session file");
    process.kill(pid!, "SIGKILL");
    expect(await deleted).toMatchObject({ ok: true });
    expect(existsSync(path)).toBe(false);
    expect(await bridge.session.listRuntimes()).toEqual([]);
  });

  test("its session isn't deleted, although a restart has put another engine in its place", async () => {
    const { bridge, engine, workspace, started } = await setUp(SLOW_END);
    const path = engine.pastSession({ cwd: workspace.path, messages: ["Hi", "Hello"] });
    const { pid } = await started(await bridge.session.switch(path));
    engine.script({});
    await bridge.oru.restart();
    await bridge.session.delete(path);
    expect(isRunning(pid!)).toBe(false);
  });

  test("a session that is opened again gets its new engine only afterwards, and stays", async () => {
    const { bridge, engine, now, started } = await setUp(SLOW_END);
    const first = await started(await bridge.session.createNew());
    engine.script({});
    const closed = bridge.session.closeRuntime(first.runtimeId);
    const again = await bridge.session.switch(first.sessionPath!);
    await expect.poll(() => engine.processes()[0]?.signals).toContain("SIGTERM");
    await bridge.session.list();
    expect(now(again).status).toBe("stopped");

    process.kill(first.pid!, "SIGKILL");
    expect(await closed).toMatchObject({ empty: true, deleted: false });
    expect(await started(again)).toMatchObject({ status: "running", sessionPath: first.sessionPath });
  });

  test("the session list is served", async () => {
    const { bridge, engine, now, started } = await setUp(SLOW_END);
    const unused = await started(await bridge.session.createNew());
    engine.script({});
    await bridge.session.createNew();
    await bridge.session.list();
    expect([now(unused).closed, isRunning(unused.pid!)]).toEqual([true, true]);
    process.kill(unused.pid!, "SIGKILL");
  });
});

test("a session that is deleted while a start resumes it is left to no engine", async () => {
  const { bridge, engine, workspace, spawned } = await setUp({ replies: { get_state: { hold: "state" } } });
  const path = engine.pastSession({ cwd: workspace.path, messages: ["Hi", "Hello"] });
  const resumed = bridge.oru.start({ continueSession: true });
  await spawned(1);
  await expect.poll(() => engine.received("get_state")).not.toEqual([]);
  const deleted = bridge.session.delete(path);
  await bridge.session.list();
  engine.release("state");
  await Promise.all([resumed, deleted]);
  expect([await bridge.session.listRuntimes(), existsSync(path)]).toEqual([[], false]);
});

test("a new tab that is left before its engine has taken up the first prompt isn't pruned", async () => {
  const { bridge, engine, now, started } = await setUp({ replies: { prompt: { hold: "taken" } } });
  const tab = await started(await bridge.session.createNew());
  const sent = bridge.commands.prompt("Hi").catch((error) => error);
  await expect.poll(() => engine.received("prompt")).toHaveLength(1);
  await bridge.session.createNew();
  await bridge.session.list();
  expect(now(tab).closed).toBeUndefined();
  engine.release("taken");
  expect(await sent).toMatchObject({ success: true });
});

test("a restart in a workspace without a tab opens one, which takes the page's prompts", async () => {
  const { bridge, workspace } = await setUp();
  expect(await bridge.oru.restart()).toMatchObject({ status: "running", engine: "oru" });
  const conversation = { workspaceId: workspace.id, location: "visible", section: "chat" } as const;
  expect(await bridge.commands.prompt("Hi", { conversation })).toMatchObject({ success: true });
});

test("an empty conversation keeps the model and level chosen for it when its engine has to read new keys, or is trusted", async () => {
  const { bridge, engine, workspace, started } = await setUp();
  const { sessionPath } = await started(await bridge.session.createNew());
  const kept = expect.arrayContaining(["stub-deep", "high"]);
  await bridge.model.set("stub-labs", "stub-deep");
  await bridge.thinking.setLevel("high");
  // Engines write them down with the first message.
  rmSync(sessionPath!);
  await bridge.permissionRules.setWorkspaceTrust(true);
  expect(engine.processes()).toHaveLength(2);
  expect(engine.processes().at(-1)?.argv).toEqual(kept);

  rmSync(sessionPath!);
  await bridge.workspace.setActive((await bridge.workspace.create("Other", tempDir())).id);
  await bridge.oru.restart({}, true);
  await bridge.workspace.setActive(workspace.id);
  await bridge.commands.prompt("Hi");
  expect(engine.processes().at(-1)?.argv).toEqual(kept);
});
