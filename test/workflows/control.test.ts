import { mkdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { RpcTimeoutError } from "@main/engine/rpc/pending-requests";
import { hostWithWorkspace, pageWithWorkspace } from "@test/store/page";
import type { EngineScript } from "@test/support/engine-script";
import { expect, test, vi } from "vitest";
import { runsDirectory, workflowHome, writeRun } from "../stand-ins/engine/workflow-store.js";

const WITH_EXTENSION: EngineScript = {
  workflows: { review: { agents: [{ label: "reader", hold: "read" }] } },
};

async function conversation(kind: "oru" | "quon", script: EngineScript) {
  const world = await pageWithWorkspace({ kind, script });
  await world.page.state().startOru();
  await world.page.until((now) => now.sessionState?.sessionId).toBeTruthy();
  const { workflows } = world.host.bridge;
  return {
    ...world,
    workflows,
    sessionId: world.page.state().sessionState?.sessionId,
    statuses: () => expect.poll(async () => (await workflows.list()).map(({ status }) => status)),
    control: (runId: string, action: "stop" | "resume") =>
      workflows.control(world.workspace.id, runId, action),
  };
}

test.each(["oru", "quon"] as const)("a run is stopped, and another resumed, through %s", async (kind) => {
  const { page, engine, workflows, control, statuses, folder, sessionId } = await conversation(
    kind,
    WITH_EXTENSION,
  );
  await page.state().sendPrompt("/workflows run review");
  await statuses().toEqual(["running"]);
  const { runId } = (await workflows.list())[0]!;
  expect(await control(runId, "stop")).toEqual({ action: "stop", runId, ok: true, dispatched: true });
  await statuses().toEqual(["aborted"]);

  engine.release("read");
  writeRun(runsDirectory(kind, folder), { runId: "r", status: "failed", sessionId, agents: [] });
  await control("r", "resume");
  await statuses().toEqual(["completed", "aborted"]);
});

test("each refusal has its reason, and sends nothing", async () => {
  const { host, engine, control, folder, sessionId } = await conversation("oru", {});
  const runs = runsDirectory("oru", folder);
  writeRun(runs, { runId: "done", sessionId });
  writeRun(runs, { runId: "no-session", status: "running" });
  writeRun(runs, { runId: "closed", status: "running", sessionId: "another" });
  writeRun(runsDirectory("quon", folder), { runId: "other-engine", status: "running", sessionId });
  writeRun(runs, { runId: "ours", status: "running", sessionId });
  for (const [runId, reason] of Object.entries({
    missing: "status-not-permitted",
    done: "status-not-permitted",
    "no-session": "no-oru",
    closed: "no-oru",
    "other-engine": "no-oru",
    ours: "extension-missing",
  })) {
    expect(await control(runId, "stop")).toEqual({ action: "stop", runId, ok: false, reason });
  }
  host.workspaceManager.getActiveOruManager()?.stop();
  expect((await control("ours", "stop")).reason).toBe("oru-not-running");
  expect(engine.received("prompt")).toEqual([]);
});

test("the prompt carries the id of the call, never the one in the file, and its failure is a reply", async () => {
  const { host, engine, control, folder, sessionId } = await conversation("oru", WITH_EXTENSION);
  const runs = join(folder, ".oru/workflows/runs");
  renameSync(
    writeRun(runs, { runId: "r and delete all", status: "running", sessionId }),
    join(runs, "r.json"),
  );
  await control("r", "stop");
  expect(engine.received("prompt")).toMatchObject([{ message: "/workflows stop r" }]);

  const manager = host.workspaceManager.getActiveOruManager()!;
  const catalog = await manager.sendCommand({ type: "get_commands" });
  const send = vi.spyOn(manager, "sendCommand");
  send.mockResolvedValueOnce(catalog).mockRejectedValueOnce(new RpcTimeoutError("prompt", 30_000));
  expect((await control("r", "stop")).reason).toBe("timeout");
  send.mockResolvedValueOnce(catalog).mockRejectedValueOnce(new Error("ended"));
  expect((await control("r", "stop")).reason).toBe("dispatch-failed");
});

test.each([
  ["workflow:get-run", ["w", 1], "workspaceId and runId must be strings"],
  ["workflow:control", ["w", "r", "pause"], "workspaceId, runId and action are required"],
  ["workflow:set-persistence", ["yes"], "enabled must be a boolean"],
] as const)("%s checks its arguments", async (channel, args, message) => {
  const { host } = await hostWithWorkspace();
  await expect(host.invoke(channel, [...args])).rejects.toThrow(message);
});

test("switching persistence keeps the other settings, and never replaces a file it can't read", async () => {
  const { setPersistAgentSessions } = (await hostWithWorkspace()).host.bridge.workflows;
  const file = (kind: string) => join(workflowHome(kind), "settings.json");
  mkdirSync(workflowHome("oru"), { recursive: true });
  writeFileSync(file("oru"), '{"budget": 5}');
  await Promise.all([true, false, true].map((enabled) => setPersistAgentSessions(enabled)));
  expect(JSON.parse(readFileSync(file("oru"), "utf8"))).toEqual({ budget: 5, persistAgentSessions: true });
  expect(readFileSync(file("quon"), "utf8")).toBe('{\n  "persistAgentSessions": true\n}\n');

  writeFileSync(file("oru"), '{"budget": 5,}');
  await expect(setPersistAgentSessions(false)).rejects.toThrow("does not hold valid settings");
  expect(readFileSync(file("oru"), "utf8")).toBe('{"budget": 5,}');
});
