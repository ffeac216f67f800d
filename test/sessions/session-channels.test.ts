import { existsSync, readFileSync, rmSync } from "node:fs";
import { join } from "node:path";
import { getSessionsRoot } from "@main/sessions/oru-paths";
import { saveAppSettings } from "@main/settings/settings-store";
import { expect, test } from "vitest";
import { header, sessionFile } from "./records";
import { startSessionHost } from "./session-host";

const conversation = ["One", "First answer", "Two", "Second answer"];

test("a new tab replies before its engine is ready, and never resumes", async () => {
  const { session, engine, cwd, started, current } = await startSessionHost({ start: { hold: "ready" } });
  const earlier = engine.pastSession({ cwd, messages: conversation });
  await saveAppSettings({ defaultModel: "stub-small", resumeLastSession: true });
  const runtime = await session.createNew();
  await expect.poll(() => current(runtime)?.status).toBe("starting");
  expect(await Promise.all([session.getState(), session.getMessages(), session.getStats()])).toEqual([
    null,
    null,
    null,
  ]);

  engine.release("ready");
  expect(await started(runtime)).not.toBe(earlier);
  expect((await session.getState())?.data).toMatchObject({ model: { id: "stub-small" }, messageCount: 0 });
});

test("a task works from the first moment, gets its prompt unchanged, and fails when its engine does", async () => {
  const { session, engine, workspace, current } = await startSessionHost();
  const task = await session.launchTask({ workspaceId: workspace.id, prompt: " Do it\n" });
  expect(task.activity).toBe("working");
  await expect.poll(() => current(task)?.activity).toBe("completed");
  expect(engine.received("prompt")).toMatchObject([{ message: " Do it\n" }]);

  engine.script({ start: { crash: 9 } });
  const doomed = await session.launchTask({ workspaceId: workspace.id, prompt: "Again" });
  await expect.poll(() => current(doomed)?.activity).toBe("failed");
});

test.each(["oru", "quon"] as const)(
  "a session of %s opens in that engine, is renamed and forks",
  async (kind) => {
    const { session, engine, cwd, started, current } = await startSessionHost();
    const path = engine.pastSession({ kind, cwd, messages: conversation });
    const runtime = await session.switch(path, cwd);
    await started(runtime);
    expect(current(runtime)?.engine).toBe(kind);
    await session.setName("Renamed");
    expect(await session.list()).toMatchObject([{ path, name: "Renamed" }]);

    const points = await session.getForkMessages();
    expect(points.map(({ text }) => text)).toEqual(["One", "Two"]);
    expect(await session.fork(points[1]!.entryId)).toMatchObject({ success: true, data: { text: "Two" } });
    expect(current(runtime)?.sessionPath).not.toBe(path);
    expect((await session.getMessages())?.data).toMatchObject({
      totalMessageCount: 2,
      truncatedFromStart: false,
    });
    expect((await session.clone()).error).toBe(
      kind === "quon" ? "The Quon engine does not support cloning a session" : undefined,
    );
    expect(engine.received("clone")).toHaveLength(kind === "quon" ? 0 : 1);
  },
);

test("a reopened Quon session shows its stopped answer, compacts and exports", async () => {
  const { session, engine, cwd, started } = await startSessionHost();
  const stopped = { role: "assistant", content: [{ type: "text", text: "Half" }], stopReason: "aborted" };
  await started(
    await session.switch(engine.pastSession({ kind: "quon", cwd, messages: ["One", stopped, "Two"] })),
  );
  expect((await session.getMessages())?.data?.messages).toMatchObject([
    { role: "user" },
    stopped,
    { role: "user" },
  ]);

  await session.compact("");
  expect(engine.received("compact")[0]).not.toHaveProperty("customInstructions");
  await session.exportHtml(join(cwd, "out.html"));
  expect(readFileSync(join(cwd, "out.html"), "utf8")).toContain("Two");
});

test("a page that joins in mid-answer learns what was streamed, and the figures afterwards", async () => {
  const steps = [{ think: "Hm." }, { say: "Half an answer" }, { hold: "rest" }];
  const { session, engine, workspace, current } = await startSessionHost({ turns: [{ match: "Go", steps }] });
  const task = await session.launchTask({ workspaceId: workspace.id, prompt: "Go" });
  await expect.poll(() => session.getStreamingText()).toEqual({ content: "Half an answer", thinking: "Hm." });
  engine.release("rest");
  await expect.poll(() => current(task)?.activity).toBe("completed");
  expect(await session.getStats()).toMatchObject({ success: true, command: "get_session_stats" });
});

test("of two switches sent together the later one wins", async () => {
  const { session, engine, cwd, started, workspaceManager } = await startSessionHost();
  const [live, stored] = [engine.pastSession({ cwd }), engine.pastSession({ cwd })];
  await started(await session.switch(live));
  await Promise.all([session.switch(stored), session.switch(live)]);
  expect(workspaceManager.tabs.active?.snapshot()?.sessionPath).toBe(live);
});

test("a file that is gone can be shown only while its engine lives", async () => {
  const { session, started, workspaceManager } = await startSessionHost();
  const runtime = await session.createNew();
  const path = await started(runtime);
  rmSync(path);
  expect((await session.switch(path)).runtimeId).toBe(runtime.runtimeId);
  workspaceManager.tabs.require(runtime.runtimeId).stop();
  await expect(session.switch(path)).rejects.toThrow(
    "sessionPath must point to an existing Oru session file",
  );
});

test("calls that name the wrong thing are refused and change nothing", async () => {
  const { invoke, engine, cwd, workspace } = await startSessionHost();
  const outside = sessionFile([header()]);
  const refusals = [
    [
      ["session:launch-task", { workspaceId: workspace.id, prompt: " " }],
      "workspaceId and a non-empty prompt are required",
    ],
    [["session:launch-task", null], "workspaceId and a non-empty prompt are required"],
    [["session:launch-task", { workspaceId: "gone", prompt: "Go" }], "Workspace not found"],
    [["session:switch", outside], "sessionPath must point to an existing Oru session file"],
    [
      ["session:switch", engine.pastSession({ cwd }), "/other"],
      "Session project does not match the active workspace",
    ],
    [["session:resume-target"], "cwd must be a string"],
    [
      ["session:delete", join(getSessionsRoot(), "a.json")],
      "sessionPath must point to a .jsonl session file",
    ],
    [["session:delete", outside], "sessionPath must be inside the Oru sessions directory"],
  ] as const;
  for (const [[channel, ...args], reason] of refusals)
    await expect(invoke(channel, args)).rejects.toThrow(reason);
  expect(existsSync(outside)).toBe(true);
  expect(engine.processes()).toEqual([]);
});
