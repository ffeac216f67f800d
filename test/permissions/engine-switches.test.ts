/*
 * Starts scripted engine processes through the bridge and checks the arguments and environment
 * they were launched with. Permission mode, workspace trust and the stored key reach an engine at
 * launch, so a change to them shows up as a new process rather than a message to the old one. The
 * tests therefore count processes and inspect the newest. Several hold the engine at a named
 * point, make the change there, and release it afterwards.
 */
import { statSync } from "node:fs";
import { typeSafeKeyStore } from "@main/engine/typesafe-key-store";
import { appLog } from "@main/log/app-log";
import { getGuiDataPath } from "@main/storage/app-data-paths";
import { startEngineHost } from "@test/engine/engine-host";
import type { Step } from "@test/support/engine-script";
import { tempDir } from "@test/support/sandbox";
import { expect, it } from "vitest";

type Host = Awaited<ReturnType<typeof startEngineHost>>;

/**
 * Looks up the newest process at the moment of the call, so call it again after a restart. At
 * least one process must have been started. The arguments are joined with spaces so that a test
 * can match neighbouring switches as one piece of text.
 */
const lastStart = ({ engine }: Host) => {
  const started = engine.processes().at(-1)!;
  return { ...started, line: started.argv.join(" ") };
};

it("replaces the caller's tools in plan mode", async () => {
  const host = await startEngineHost({ settings: { permissionMode: "plan-readonly" } });
  // The three ways of choosing tools, "--tools bash", "-t=write" and "--no-tools", disappear,
  // while "--model m" stays. The plan mode's own read-only list takes their place, so a caller
  // can't widen it.
  await host.bridge.oru.start({ args: ["--tools", "bash", "--model", "m", "-t=write", "--no-tools"] });
  expect(lastStart(host).line).toMatch(
    /^--mode rpc --model m --tools read,grep,find,ls --exclude-tools mcp__\* -e \S+permissions.js -e \S+$/,
  );
});

it("restarts a tab with the switches of the engine that owns its session", async () => {
  const host = await startEngineHost({ settings: { permissionMode: "plan-readonly" } });
  // The session belongs to a "quon" engine, and the restart below names no session. The tab itself
  // has to remember which engine it needs, or the restart would use the wrong switches.
  await host.bridge.oru.start({
    sessionPath: host.engine.pastSession({ cwd: host.workspace.path, kind: "quon" }),
  });
  expect(await host.bridge.oru.restart()).toEqual({
    status: "running",
    pid: expect.any(Number),
    error: null,
  });
  expect(host.engine.processes()).toHaveLength(2);
  expect(lastStart(host)).toMatchObject({
    kind: "quon",
    line: expect.stringContaining("read,grep,glob --no-extensions"),
  });
});

it("uses the switches of the engine that stands in for a missing one", async () => {
  // With just "quon" available, a session written by "oru" is opened by the other engine, which
  // must get switches in its own dialect.
  const host = await startEngineHost({ kind: "quon", kinds: ["quon"] });
  await host.bridge.oru.start({
    sessionPath: host.engine.pastSession({ cwd: host.workspace.path, kind: "oru" }),
  });
  expect(lastStart(host)).toMatchObject({ kind: "quon", line: expect.stringContaining("--no-extensions") });
});

it("revokes trust also from an engine that is still starting", async () => {
  // Holding "ready" keeps the first start pending, so its promise must not be awaited before the
  // release further down.
  const host = await startEngineHost({ kind: "quon", script: { start: { hold: "ready" } } });
  const { bridge, engine } = host;
  await bridge.permissionRules.setWorkspaceTrust(true);
  const starting = bridge.oru.start();
  await expect.poll(() => engine.processes()).toHaveLength(1);
  expect(lastStart(host).line).not.toContain("--no-extensions");

  const revoking = bridge.permissionRules.setWorkspaceTrust(false);
  // The replacement has to appear while the first process is still held. Releasing "ready" earlier
  // would let the start finish and miss the case being tested.
  await expect.poll(() => engine.processes()).toHaveLength(2);
  engine.release("ready");
  await Promise.all([starting, revoking]);
  expect(lastStart(host).line).toContain("--no-extensions");
  expect(lastStart(host).env.ORU_DESKTOP_WORKSPACE_TRUSTED).toBe("0");
  // The tab must end up on the replacement's pid, not on that of the process it superseded.
  expect(await bridge.oru.getStatus()).toMatchObject({ status: "running", pid: lastStart(host).pid });
});

it("revokes trust also from a fork whose options are settled, and it stays a fork", async () => {
  const host = await startEngineHost({ kind: "quon" });
  const { bridge, engine, workspace, workspaceManager } = host;
  await bridge.permissionRules.setWorkspaceTrust(true);
  // This hook serves as a way into the middle of a start. It removes itself first so that it runs
  // once, then withdraws trust before the engine is launched. The single process expected below
  // shows that the new trust goes straight into that launch, with the fork argument kept.
  workspaceManager.tabs.sessionReadOptions = async () => {
    workspaceManager.tabs.sessionReadOptions = undefined;
    await bridge.permissionRules.setWorkspaceTrust(false);
    return null;
  };
  const forkSessionPath = engine.pastSession({ cwd: workspace.path, kind: "quon", messages: ["Hi"] });
  expect(await bridge.oru.start({ forkSessionPath })).toMatchObject({ status: "running" });
  expect(engine.processes()).toHaveLength(1);
  expect(lastStart(host).line).toContain(`--fork ${forkSessionPath} --no-extensions`);
});

it("revokes trust from every workspace that works in the folder", async () => {
  const host = await startEngineHost();
  const { bridge, workspace } = host;
  const other = await bridge.workspace.create("Other", tempDir());
  // Two workspaces now share one folder. The engine is started for the second by id, whereas the
  // trust calls name no workspace, so the revocation has to find its engines by folder.
  await bridge.workspace.changePath(other.id, workspace.path);
  await bridge.permissionRules.setWorkspaceTrust(true);
  await bridge.workspace.startOru(other.id);
  await bridge.permissionRules.setWorkspaceTrust(false);
  expect(lastStart(host).env.ORU_DESKTOP_WORKSPACE_TRUSTED).toBe("0");
});

it("brings a changed mode to an engine that only looks busy", async () => {
  const steps = [
    { local: true },
    { dialog: { method: "confirm", title: "Sure?", message: "" } },
  ] satisfies Step[];
  const script = { turns: [{ match: "/ask", steps }] };
  const host = await startEngineHost({ script, settings: { permissionMode: "trusted" } });
  const { bridge, dialogs } = host;
  await bridge.oru.start();
  await bridge.commands.prompt("/ask");
  await expect.poll(dialogs).toHaveLength(1);
  // Answering the dialog leaves nothing for the user to do, yet the turn began with a local step.
  // The next prompt must still reach an engine launched with the new mode.
  await bridge.ui.respondConfirm(dialogs()[0]!.id, true);
  await bridge.settings.save({ permissionMode: "ask-edits" });
  await bridge.commands.prompt("next");
  expect(lastStart(host).env.ORU_DESKTOP_PERMISSION_MODE).toBe("ask-edits");
});

it("marks a tab whose permission extension fails to load, and runs no turn in it", async () => {
  const { bridge, engine, workspaceManager } = await startEngineHost({
    script: { start: { noMarker: true } },
  });
  const activity = () => workspaceManager.tabs.active?.snapshot()?.activity;
  // The failure is tied to the permission extension's file name: the later restart with another
  // missing extension leaves the activity at null.
  await bridge.oru.start({ args: ["-e", "/missing/oru-desktop-permissions.js"] });
  expect(activity()).toBe("failed");
  expect(appLog.getRecent().map(({ message }) => message)).toContain("Permission extension failed to load");
  await expect(bridge.commands.prompt("Hi")).rejects.toThrow("refusing to run an ungated turn");
  // The rejection alone would not prove that the prompt was held back, so the engine's own record
  // of what it received is checked too.
  expect(engine.received("prompt")).toEqual([]);

  await bridge.oru.restart({ args: ["-e", "/missing/another.js"] });
  expect(activity()).toBeNull();
});

it("brings a widened mode to an idle engine before its next prompt, but cuts no turn short", async () => {
  const script = { turns: [{ match: "long", steps: [{ hold: "turn" }] }] };
  const host = await startEngineHost({ script, settings: { permissionMode: "plan-readonly" } });
  const { bridge, engine } = host;
  await bridge.oru.start();
  await bridge.commands.prompt("long");
  await expect.poll(() => host.heard("agent_start")).toHaveLength(1);
  // The turn is still held here, so the wider mode has to wait: the process count stays at 1 even
  // after a follow-up.
  await bridge.settings.save({ permissionMode: "ask-edits" });
  await bridge.commands.followUp("meanwhile");
  expect(engine.processes()).toHaveLength(1);
  engine.release("turn");
  await host.turnsEnded(1);

  // Both messages are sent at once and find an outdated engine. They must share one restart,
  // giving 2 processes in total and not 3, and arrive in the order in which they were sent.
  await Promise.all([bridge.commands.prompt("first"), bridge.commands.followUp("second")]);
  const { env, line, received } = lastStart(host);
  expect(engine.processes()).toHaveLength(2);
  expect(env).toMatchObject({
    ORU_DESKTOP_PERMISSION_MODE: "ask-edits",
    ORU_DESKTOP_REQUIRE_PERMISSION_MARKER: "1",
  });
  expect(line).toContain(`--session ${host.workspaceManager.tabs.active!.snapshot().sessionPath}`);
  // Received entries without a message are dropped by the empty array, which leaves the texts
  // alone.
  expect(received.flatMap(({ message }) => message ?? [])).toEqual(["first", "second"]);
});

it("passes the saved TypeSafe key, which only its owner can read", async () => {
  const host = await startEngineHost();
  expect(await typeSafeKeyStore.save("two words")).toBe(false);
  expect(await typeSafeKeyStore.save(" key ")).toBe(true);
  // The mode 0o100600 is the regular-file bit plus read and write for the owner. The size of 4
  // shows that the spaces around "key" were removed: three letters and one more byte.
  expect(statSync(getGuiDataPath("typesafe-api-key"))).toMatchObject({ mode: 0o100600, size: 4 });
  await host.bridge.oru.start();
  expect(lastStart(host).env).toHaveProperty("TYPESAFE_API_KEY");
  await typeSafeKeyStore.clear();
  // A running process keeps the environment it was launched with, so clearing the key shows after
  // a restart.
  await host.bridge.oru.restart();
  expect(lastStart(host).env).not.toHaveProperty("TYPESAFE_API_KEY");
});
