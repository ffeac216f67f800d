/*
 * Runs tabs of a started host against a scripted engine and checks when engine processes start,
 * stop, are shared or give way. Tests open tabs through the manager, steer the engine by its
 * script and compare the state of a runtime with the processes and messages the engine recorded. A
 * script that holds "ready" keeps an engine in the middle of its start until it is released.
 * Snapshots are records of one moment, so tests look a tab up again to see its later state.
 */
import { existsSync, readFileSync } from "node:fs";
import { basename } from "node:path";
import { isDisposableSessionFile } from "@main/conversation/sessions/session-handlers";
import { appLog } from "@main/log/app-log";
import { saveAppSettings } from "@main/settings/settings-store";
import type { SessionReadOptions } from "@main/workspaces/runtimes/session-read-options";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import type { SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import { installEngine } from "@test/support/engine";
import type { EngineScript, Step } from "@test/support/engine-script";
import { startHost } from "@test/support/host";
import { freshHome, tempDir } from "@test/support/sandbox";
import { describe, expect, test, vi } from "vitest";

/**
 * The home must be fresh before the engine is installed and the host started. The engine kind is
 * saved before any tab exists, and snapshots collects what is reported from the subscription on,
 * so opening the workspace itself isn't in it.
 */
async function setUp(script: EngineScript = {}, kind: AgentEngineKind = "oru") {
  freshHome();
  const engine = installEngine(script);
  const { bridge, workspaceManager: manager } = await startHost();
  await bridge.settings.save({ oruEngine: kind });
  const workspace = await manager.createWorkspace("Project", tempDir());
  const snapshots: SessionRuntimeInfo[] = [];
  bridge.onSessionRuntime((snapshot) => snapshots.push(snapshot));
  return {
    engine,
    bridge,
    manager,
    workspace,
    snapshots,
    // This tab is opened but has no engine yet; runningTab also starts one and gives the state
    // after the start.
    newTab: async () => manager.tabs.open(workspace.id, null).snapshot(),
    runningTab: () => manager.tabs.open(workspace.id, null).start(),
    // Gives undefined once the tab is closed, which is why callers use optional access.
    now: ({ runtimeId }: SessionRuntimeInfo) => manager.tabs.find(runtimeId)?.snapshot(),
  };
}

describe("starting", () => {
  test("a workspace's engine gets a runtime, whose tab and file outlast a stop", async () => {
    const { bridge, engine, manager, workspace, snapshots } = await setUp();
    expect(await bridge.workspace.startOru(workspace.id)).toMatchObject({ status: "running", engine: "oru" });
    const { sessionPath, sessionId } = manager.tabs.active!.snapshot();
    expect(manager.tabs.getOruManagerForSession(workspace.id, sessionId!)).toBe(
      manager.getActiveOruManager(),
    );
    // The set drops repeated reports but keeps the order in which each status first appeared.
    expect([...new Set(snapshots.map(({ status }) => status))]).toEqual(["stopped", "starting", "running"]);

    expect(await bridge.workspace.stopOru(workspace.id)).toEqual({
      status: "stopped",
      pid: null,
      error: null,
    });
    await bridge.workspace.startOru(workspace.id);
    expect(manager.tabs.getSessionRuntimes()).toMatchObject([
      { status: "running", sessionPath, active: true },
    ]);
    // The second process belongs to the start after the stop. It must name the tab's file itself,
    // as "--continue" would leave the choice of session to the engine.
    const { argv, cwd } = engine.processes()[1]!;
    expect(cwd).toBe(workspace.path);
    expect(argv.join(" ")).toContain(`--session ${sessionPath}`);
    expect(argv).not.toContain("--continue");
  });

  test("every start of a tab gets the switches of the engine that owns its file", async () => {
    const { bridge, engine, manager, workspace } = await setUp({}, "oru");
    await saveAppSettings({ permissionMode: "plan-readonly" });
    // The file belongs to "quon" while the settings say "oru", so the file has to decide which
    // engine runs.
    const file = engine.pastSession({ cwd: workspace.path, kind: "quon", messages: ["Hi", "Hello"] });
    const { runtimeId } = (await manager.activateSession(workspace.id, file)).snapshot();
    await bridge.workspace.startOru(workspace.id);
    // Keys that are present but undefined must not wipe the tab's own file and folder, which a
    // plain spread over the old options would do.
    await manager.tabs.require(runtimeId).restart({ sessionPath: undefined, cwd: undefined });

    expect(engine.processes()).toHaveLength(2);
    for (const { kind, argv, cwd } of engine.processes()) {
      expect({ kind, cwd }).toEqual({ kind: "quon", cwd: workspace.path });
      expect(argv).toEqual(expect.arrayContaining([file, "--no-extensions", "read,grep,glob"]));
      // Picks each argument that follows an "-e", so the list holds exactly the extensions loaded,
      // in order.
      const extensions = argv.filter((_, place) => argv[place - 1] === "-e").map((path) => basename(path));
      expect(extensions).toEqual(["oru-desktop-permissions.js", "workspace-session.js"]);
    }
    expect(engine.received("set_subagent_subscription")).toHaveLength(2);
  });

  test.each([{ unknownModel: "gone" }, { unknownProvider: "removed" }])(
    "an engine without the default model starts with its own, and says so: %j",
    async (start) => {
      const { bridge, engine } = await setUp({ start });
      await saveAppSettings({ defaultProvider: "removed", defaultModel: "gone" });
      const notices: unknown[] = [];
      bridge.onEvent((event) => event.type === "extension_ui_request" && notices.push(event));
      expect(await bridge.oru.start()).toMatchObject({ status: "running" });
      // The first process was given the missing model and the second was started without it, so
      // there is one retry and no more.
      expect(engine.processes().map(({ argv }) => argv.includes("gone"))).toEqual([true, false]);
      expect(notices).toMatchObject([
        { method: "notify", message: expect.stringContaining("model gone isn't") },
      ]);
    },
  );

  test("starts at once share one engine, and a restart in the middle of one begins anew", async () => {
    const { engine, manager, newTab } = await setUp({ start: { hold: "ready" } });
    const { runtimeId } = await newTab();
    // The second start joins the first one, so its model is never used: the engines get "first"
    // and later "third".
    const starts = ["first", "second"].map((model) => manager.tabs.require(runtimeId).start({ model }));
    await expect.poll(() => engine.processes()).toHaveLength(1);
    const restart = manager.tabs.require(runtimeId).restart({ model: "third" });
    // These settle before the engine is released, so the restart has to end the starts it replaces
    // instead of leaving them waiting.
    await Promise.all(starts);
    engine.release("ready");

    expect(await restart).toMatchObject({ status: "running", sessionPath: expect.any(String) });
    expect(engine.processes().map(({ argv }) => argv[argv.indexOf("--model") + 1])).toEqual([
      "first",
      "third",
    ]);
  });

  test("a tab closed while it starts stays closed", async () => {
    const { engine, manager, newTab, snapshots } = await setUp({ start: { hold: "ready" } });
    const { runtimeId } = await newTab();
    const start = manager.tabs.require(runtimeId).start();
    await expect.poll(() => engine.processes()).toHaveLength(1);
    // The engine is still held here, so closing must end the pending start, which then resolves
    // with the closed state rather than bringing the tab back.
    await manager.tabs.closeSessionRuntime(runtimeId);
    expect(await start).toMatchObject({ closed: true, active: false });
    expect(snapshots.at(-1)).toMatchObject({ closed: true, status: "stopped" });
  });

  test("an engine that reports another tab's file is stopped", async () => {
    const { manager, newTab, runningTab, now } = await setUp();
    const owner = await runningTab();
    const intruder = await manager.tabs.require((await newTab()).runtimeId).start({
      sessionPath: owner.sessionPath!,
    });
    // The intruder must also let go of the path, since a session file belongs to one tab; the
    // owner keeps running.
    expect(intruder).toMatchObject({ status: "stopped", activity: "failed", sessionPath: null });
    expect(now(owner)).toMatchObject({ status: "running", sessionPath: owner.sessionPath });
  });

  test("of two tabs told to continue in one folder only the first takes its last session", async () => {
    const { engine, manager, workspace, newTab } = await setUp();
    const last = engine.pastSession({ cwd: workspace.path, messages: ["Hi", "Hello"] });
    const tabs = [await newTab(), await newTab()];
    // Both starts are under way at once, so the first has to claim the last session before its
    // engine reports it. The second then gets another file.
    const started = await Promise.all(
      tabs.map(({ runtimeId }) => manager.tabs.require(runtimeId).start({ continueSession: true })),
    );
    expect(started).toMatchObject([{ status: "running" }, { status: "running" }]);
    expect(started.map(({ sessionPath }) => sessionPath === last)).toEqual([true, false]);
  });
});

describe("the budget of live engines", () => {
  test("the idle background tab used longest ago gives way, a tab in the middle of a turn never", async () => {
    const { manager, runningTab, now } = await setUp();
    const tabs: SessionRuntimeInfo[] = [];
    for (let count = 0; count < 6; count++) tabs.push(await runningTab());
    // Starting a running tab counts as use. Six tabs are live, and this makes the second one,
    // index 1, the one used longest ago.
    await manager.tabs.require(tabs[0]!.runtimeId).start();
    const stopped = () => tabs.flatMap((tab, index) => (now(tab)?.status === "stopped" ? [index] : []));

    // The seventh live engine exceeds the limit of six, so index 1 stops but keeps its file and
    // can be started again.
    tabs.push(await runningTab());
    expect(stopped()).toEqual([1]);
    expect(now(tabs[1]!)?.sessionPath).toBe(tabs[1]!.sessionPath);
    expect(appLog.getRecent().map(({ message }) => message)).toContain(
      `Stopped idle session runtime ${tabs[1]!.runtimeId} to stay within 6 live Oru processes`,
    );

    for (const [index, { runtimeId }] of tabs.entries()) {
      // Every live tab is now busy, whether working or waiting for approval.
      if (index !== 1) manager.tabs.require(runtimeId).setActivity(index % 2 ? "working" : "needs-approval");
    }
    await manager.tabs.require(tabs[1]!.runtimeId).start();
    // With no idle tab to stop, the limit yields and seven engines run, as stopping one would cut
    // off a turn.
    expect(stopped()).toEqual([]);
  });

  test("neither the active tab nor one that is starting gives way, however long ago they were used", async () => {
    const { engine, manager, workspace } = await setUp({ start: { hold: "ready" } });
    const open = () => manager.tabs.open(workspace.id, null);
    const starting = open();
    // Not awaited, because this start can't finish while the engine is held.
    void starting.start();
    await expect.poll(() => engine.processes()).toHaveLength(1);
    // Engines started from here on aren't held; the first one still is.
    engine.script({});
    const others = Array.from({ length: 5 }, open);
    // Opened last, so it is the active tab, yet started before the others, so it is also used
    // longer ago than they are.
    const active = open();
    await active.start();
    for (const tab of others.slice(0, 4)) await tab.start();

    // The starting tab, the active one and four others make six. This seventh has to pass over the
    // two oldest and stop the first of the others.
    await others[4]!.start();
    expect(manager.tabs.all.filter((tab) => !tab.isLive).map(({ id }) => id)).toEqual([others[0]!.id]);
    expect([starting.snapshot().status, active.snapshot().status]).toEqual(["starting", "running"]);
  });
});

describe("activity", () => {
  test("follows a turn through its dialog, a crash and the next start", async () => {
    const { engine, manager, runningTab, now, snapshots } = await setUp({
      turns: [
        { match: "ask", steps: [{ dialog: { method: "confirm", title: "Sure?", message: "" } }] },
        { match: "crash", steps: [{ exit: 1 }] },
      ],
    });
    const tab = await runningTab();
    await manager.tabs.require(tab.runtimeId).promptTask("ask");
    await expect.poll(() => now(tab)?.activity).toBe("needs-approval");
    await expect.poll(() => engine.sent("extension_ui_request")).toHaveLength(1);
    const id = String(engine.sent("extension_ui_request")[0]?.id);
    // The answer must carry the id of the engine's own request, or the dialog would stay open and
    // the turn would never complete.
    manager.getActiveOruManager()?.sendExtensionUiResponse(id, { confirmed: true });
    await expect.poll(() => now(tab)?.activity).toBe("completed");
    // The working state may pass too quickly to be polled, so it is looked up among the collected
    // snapshots.
    expect(snapshots.map(({ activity }) => activity)).toContain("working");

    await manager.tabs
      .require(tab.runtimeId)
      .promptTask("crash")
      .catch(() => {});
    await expect.poll(() => now(tab)).toMatchObject({ status: "stopped", activity: "failed" });
    expect(await manager.tabs.require(tab.runtimeId).start()).toMatchObject({
      status: "running",
      activity: null,
    });
  });

  test.each<[AgentEngineKind, Step, Partial<SessionRuntimeInfo>]>([
    ["oru", { refuse: "No key" }, { activity: "failed", promptRefusal: "No key" }],
    ["quon", { refuse: "No key" }, { activity: "failed", promptRefusal: "No key" }],
    ["quon", { refuse: "No key", resultFirst: true }, { activity: "failed", promptRefusal: "No key" }],
    ["oru", { local: true }, { activity: "completed" }],
    ["quon", { local: true }, { activity: "completed" }],
  ])("a task prompt that starts no turn is settled: %s, %j", async (kind, step, settled) => {
    const { manager, runningTab, now } = await setUp({ turns: [{ match: "task", steps: [step] }] }, kind);
    const tab = await runningTab();
    expect(tab.engine).toBe(kind);
    // The tab is already marked as working, so a prompt that starts no turn has to clear that mark
    // itself, or the tab would look busy for good.
    manager.tabs.require(tab.runtimeId).setActivity("working");
    await manager.tabs.require(tab.runtimeId).promptTask("task");
    // No polling here: the state must be settled by the time promptTask resolves.
    expect(now(tab)).toMatchObject(settled);

    await manager.tabs.require(tab.runtimeId).promptTask("again");
    await expect.poll(() => now(tab)?.activity).toBe("completed");
    // A refusal must not outlast the next prompt that is accepted.
    expect(now(tab)).not.toHaveProperty("promptRefusal");
  });

  test("a task prompt is not sent when the permission gate did not load", async () => {
    const { engine, manager, runningTab } = await setUp({ start: { noMarker: true } });
    await expect(manager.tabs.require((await runningTab()).runtimeId).promptTask("task")).rejects.toThrow(
      "ungated turn",
    );
    // The rejection comes before anything is sent, so no turn runs without the permission gate.
    expect(engine.received("prompt")).toEqual([]);
  });
});

describe("opening and closing tabs", () => {
  test("a session file has one tab, in one workspace", async () => {
    const { engine, manager, workspace, newTab, now } = await setUp();
    const file = engine.pastSession({ cwd: workspace.path, messages: ["Hi"] });
    const tab = (await manager.activateSession(workspace.id, file)).snapshot();
    await newTab();
    expect((await manager.activateSession(workspace.id, file)).snapshot()).toMatchObject({
      runtimeId: tab.runtimeId,
      active: true,
    });

    const other = await manager.createWorkspace("Other", tempDir());
    // Both ways of attaching the file to another workspace are refused, since two engines would
    // otherwise write to one session.
    await expect(manager.activateSession(other.id, file)).rejects.toThrow(
      "attached to a different workspace runtime",
    );
    await expect(manager.tabs.startOruForWorkspace(other.id, { sessionPath: file })).rejects.toThrow(
      "already attached",
    );
    expect(now(tab)?.active).toBe(false);
  });

  test("the newest tab with a file takes over, and only a file the closed tab made itself is disposable", async () => {
    const { engine, manager, workspace, newTab, runningTab, snapshots } = await setUp({}, "quon");
    const file = engine.pastSession({ cwd: workspace.path });
    const chosen = (await manager.activateSession(workspace.id, file)).snapshot();
    // This tab is newer than the chosen one but has no file, so it must be passed over as a
    // replacement.
    await newTab();
    const made = await runningTab();

    const closed = (await manager.tabs.closeSessionRuntime(made.runtimeId))!;
    expect(closed).toMatchObject({
      empty: true,
      appCreated: true,
      deleted: false,
      replacementSessionPath: file,
    });
    // Closing leaves the file in place; whether it may go is a separate question, answered from
    // the result of the close.
    expect(readFileSync(made.sessionPath!, "utf8")).toContain("session_exit");
    expect(await isDisposableSessionFile(closed)).toBe(true);
    // The closed tab is reported before its replacement, so a listener never sees the replacement
    // as active first.
    expect(snapshots.slice(-2)).toMatchObject([
      { runtimeId: made.runtimeId, closed: true, active: false, activity: null },
      { runtimeId: chosen.runtimeId, active: true },
    ]);
    // This file was there before its tab, so closing the tab gives no right to delete it.
    expect(await isDisposableSessionFile((await manager.tabs.closeSessionRuntime(chosen.runtimeId))!)).toBe(
      false,
    );
    expect(await manager.tabs.closeSessionRuntime(chosen.runtimeId)).toBeNull();
  });

  test("pruning closes only unused background tabs and keeps their files", async () => {
    const { bridge, engine, manager, workspace, runningTab } = await setUp();
    await manager.activateSession(
      workspace.id,
      engine.pastSession({ cwd: workspace.path, messages: ["Hi"] }),
    );
    const unused = await runningTab();
    manager.tabs.require((await runningTab()).runtimeId).setActivity("working");
    await runningTab();
    // Of four tabs, the first has messages, the third is working and the fourth is active, which
    // leaves only the second.
    expect(await manager.tabs.pruneEmptySessionRuntimes()).toMatchObject([{ runtimeId: unused.runtimeId }]);
    expect(existsSync(unused.sessionPath!)).toBe(true);

    // The user comes back to a conversation that they have only begun to write.
    const other = await manager.createWorkspace("Other", tempDir());
    await bridge.workspace.setActive(other.id);
    // The fourth tab is still unused and its workspace is no longer active, but it is the tab the
    // user left there, so it stays.
    expect(await manager.tabs.pruneEmptySessionRuntimes()).toEqual([]);
  });

  test("changing the folder stops the engines; removing the workspace waits for them", async () => {
    const { bridge, manager, workspace, runningTab, now, snapshots } = await setUp();
    const tab = await runningTab();
    await bridge.workspace.changePath(workspace.id, tempDir());
    expect(now(tab)?.status).toBe("stopped");

    const { pid } = await runningTab();
    await bridge.workspace.remove(workspace.id);
    // Signal 0 only tests whether the process exists and throws when it doesn't. There is no
    // polling, so remove must have waited for the exit.
    expect(() => process.kill(pid!, 0)).toThrow();
    expect(manager.tabs.getSessionRuntimes()).toEqual([]);
    // Removing a workspace drops its tabs without reporting them as closed.
    expect(snapshots.some(({ closed }) => closed)).toBe(false);
  });
});

describe("read grants", () => {
  // Stands in for a real grant: it keeps the given options, adds one variable to the environment
  // and records calls to revoke and preparePrompt.
  const grantOf = (options: SessionReadOptions["options"]) => ({
    options: { ...options, env: { ...options.env, ORU_DESKTOP_READ_URL: "granted" } },
    revoke: vi.fn(),
    preparePrompt: vi.fn(() => () => {}),
  });

  test("a grant serves one engine process and takes the hints of its own workspace only", async () => {
    const { engine, manager, workspace, runningTab } = await setUp();
    let grant!: ReturnType<typeof grantOf>;
    // The provider is replaced before the tab starts, as the grant is requested during the start.
    manager.tabs.sessionReadOptions = async (_, options) => {
      grant = grantOf(options);
      return grant;
    };
    const { runtimeId } = await runningTab();
    expect(engine.processes()[0]?.env.ORU_DESKTOP_READ_URL).toBe("granted");

    const tab = manager.tabs.require(runtimeId);
    const surface = { workspaceId: workspace.id, location: "visible", section: "pages" } as const;
    tab.prepareConversationPrompt("Hi", surface);
    // The mismatch is caught before the grant is asked, so preparePrompt is still called only
    // once.
    expect(() => tab.prepareConversationPrompt("Hi", { ...surface, workspaceId: "ws-other" })).toThrow(
      "Conversation workspace changed; send again in the intended workspace",
    );
    expect(grant.preparePrompt).toHaveBeenCalledExactlyOnceWith("Hi", surface);
    manager.tabs.require(runtimeId).stop();
    // Revoked as soon as stop returns, without waiting for the process to end.
    expect(grant.revoke).toHaveBeenCalledOnce();
  });

  test("a stop while the grant is prepared starts nothing and revokes it", async () => {
    const { engine, manager, newTab } = await setUp();
    const { runtimeId } = await newTab();
    const grant = grantOf({});
    manager.tabs.sessionReadOptions = async () => {
      // Stopping from inside the provider places the stop exactly between the request for a grant
      // and the launch of an engine. The start has to check again after this wait, or it would
      // launch an engine for a stopped tab and leave the grant in force.
      manager.tabs.require(runtimeId).stop();
      return grant;
    };
    expect(await manager.tabs.require(runtimeId).start()).toMatchObject({ status: "stopped" });
    expect(grant.revoke).toHaveBeenCalledOnce();
    expect(engine.processes()).toEqual([]);
  });
});
