/*
 * Runs a whole host against past sessions written straight into both engines' stores, and checks
 * which of them the list shows and which one a folder resumes. The two questions share their
 * rules: agents' sessions and sessions without content don't count, and a session belongs to the
 * project its header names, not to the store folder it lies in. Times are set explicitly, because
 * order and the cut to 100 depend on them.
 */
import { mkdirSync, symlinkSync, utimesSync } from "node:fs";
import { join } from "node:path";
import { getSessionsRoot } from "@main/sessions/oru-paths";
import { saveAppSettings } from "@main/settings/settings-store";
import { expect, test } from "vitest";
import { writeAgentSession } from "../stand-ins/engine/workflow-store.js";
import { header, message, sessionFile } from "./records";
import { startSessionHost } from "./session-host";

const time = Date.UTC(2026, 0, 2);

test("both stores are listed newest first, each row with its real project", async () => {
  const { session, engine, cwd } = await startSessionHost();
  const quon = engine.pastSession({ kind: "quon", cwd, messages: ["Second"], name: "Titled", time });
  const oru = engine.pastSession({ cwd, messages: ["First"], time });
  engine.pastSession({ cwd: "/srv/other-app", messages: ["Newest"], time: time + 1000 });
  const content = [header(), message("user", "Hidden")];
  // A folder named by a timestamp and an id is not a project's folder, so its session must stay
  // out of the list.
  sessionFile(content, join(getSessionsRoot(), `2026-01-02T03-04-05-678Z_${crypto.randomUUID()}`, "a.jsonl"));
  // This folder lies beside the oru session and carries its name without the extension. What is in
  // it belongs to that session and gets no row of its own.
  sessionFile(content, join(oru.replace(".jsonl", ""), "subagent.jsonl"));
  // Without a readable header the row falls back on names: the id "b" comes from the file and
  // "/srv/old/app" from the folder. A time of one second after the epoch puts it last.
  utimesSync(sessionFile(["damaged"], join(getSessionsRoot(), "--srv-old-app--", "b.jsonl")), 1, 1);

  const rows = await session.list();
  expect(rows).toMatchObject([
    { preview: "Newest", projectPath: "/srv/other-app", projectName: "other-app" },
    { path: oru, engine: "oru", projectPath: cwd, projectName: "My app", lastModified: time },
    {
      path: quon,
      engine: "quon",
      projectPath: cwd,
      projectName: "My app",
      name: "Titled",
      oruSessionId: expect.any(String),
    },
    { sessionId: "b", contentState: "unknown", projectPath: "/srv/old/app" },
  ]);
  expect(await session.listAll("/anywhere")).toEqual(rows);
});

test("header-only sessions are hidden after the cut to 100", async () => {
  const { session, engine, cwd } = await startSessionHost();
  // The ten newest have only a header. The cut keeps the ages 0 to 99, and hiding those ten leaves
  // 90. Hiding first would leave 100.
  for (let age = 0; age < 150; age++) {
    engine.pastSession({ cwd, messages: age < 10 ? [] : ["Hello"], time: time - age * 1000 });
  }
  expect(await session.list()).toHaveLength(90);
});

test("the sessions of a workflow's agents are neither listed nor resumed, and take no room in the list", async () => {
  const { session, engine, cwd } = await startSessionHost();
  const own = engine.pastSession({ cwd, messages: ["Run the audit"], name: "workflow: audit", time });
  // All 120 are newer than the user's own session and exceed the cut of 100, so they must be
  // dropped before it. The own session's name begins with "workflow:" and it is still listed, so
  // the name can't be what tells them apart.
  for (let agent = 1; agent <= 120; agent++) {
    writeAgentSession("run-1", `Agent ${agent}`, { cwd, messages: ["Look"], time: time + agent * 1000 });
  }
  expect(await session.list()).toMatchObject([{ path: own }]);
  expect(await session.resumeTarget(cwd)).toBe(own);
});

test("listing closes a new tab that was left unused", async () => {
  const { session, started } = await startSessionHost();
  await started(await session.createNew());
  const onView = await session.createNew();
  // Must run before the tabs are counted, since listing is what closes the first one. The tab
  // opened last stays, although it is just as unused.
  expect(await session.list()).toEqual([]);
  expect(await session.listRuntimes()).toMatchObject([{ runtimeId: onView.runtimeId }]);
});

test("a folder resumes its open tab, else its newest session with content", async () => {
  const { session, engine, cwd, started } = await startSessionHost();
  const older = engine.pastSession({ cwd, messages: ["Older"], time: time - 1000 });
  const latest = engine.pastSession({ cwd, messages: ["Latest"], time });
  // Holds no messages, so it is passed over in favour of "Latest".
  engine.pastSession({ cwd });
  expect(await session.resumeTarget(`${cwd}/`)).toBe(latest);
  expect(await session.resumeTarget("/not/a/workspace")).toBeNull();

  // The setting governs only sessions from the disk. A tab that is already open is still resumed,
  // even though its session is the older one.
  await saveAppSettings({ resumeLastSession: false });
  expect(await session.resumeTarget(cwd)).toBeNull();
  await started(await session.switch(older));
  expect(await session.resumeTarget(cwd)).toBe(older);
});

test.each(["oru", "quon"] as const)(
  "a project opened through a link has its %s conversations, also beside one whose folder gives the same name",
  async (kind) => {
    const { bridge, session, engine } = await startSessionHost();
    await bridge.settings.save(engine.settings(kind));
    const home = process.env.HOME!;
    mkdirSync(join(home, "data/shop/api"), { recursive: true });
    // Separators turn into dashes, so "shop/api" and "shop-api" share one store folder. Only the
    // cwd in each header tells their sessions apart.
    mkdirSync(join(home, "data/shop-api"));
    symlinkSync(join(home, "data"), join(home, "work"));
    const linked = join(home, "work/shop/api");
    const { id } = await bridge.workspace.create("Linked", linked);

    const own = engine.pastSession({ kind, cwd: join(home, "data/shop/api"), messages: ["Own"], time });
    // One second newer than the folder's own session, so taking the newest file of the shared
    // store folder would resume the wrong project.
    const other = engine.pastSession({
      kind,
      cwd: join(home, "data/shop-api"),
      messages: ["Other"],
      time: time + 1000,
    });
    expect(await session.list()).toMatchObject([
      { path: other, projectPath: join(home, "data/shop-api") },
      { path: own, projectPath: linked, projectName: "Linked" },
    ]);
    expect(await session.resumeTarget(linked)).toBe(own);
    // Listed by both its names, the folder's sessions are in whichever the user is.
    const ownProject = async () => (await session.list()).find(({ path }) => path === own)?.projectName;
    // The same folder is now a workspace twice, once by its real path and once through the link,
    // and the active workspace decides which name the row bears.
    const { id: twin } = await bridge.workspace.create("Twin", join(home, "data/shop/api"));
    await bridge.workspace.setActive(twin);
    expect(await ownProject()).toBe("Twin");
    await bridge.workspace.setActive(id);
    expect(await ownProject()).toBe("Linked");

    // An engine told to continue would take the newest file of that name.
    await bridge.workspace.setActive(id);
    await bridge.oru.start({ continueSession: true });
    expect((await session.listRuntimes())[0]?.sessionPath).not.toBe(other);
  },
);
