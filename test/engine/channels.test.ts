/*
 * Drives an engine the way the page does, through the bridge, and compares what the bridge answers
 * with what the scripted engine got. Each test builds its own host with `startEngineHost`, which
 * leaves the engine stopped, so a test that wants a conversation calls `bridge.oru.start` first.
 * Events reach the page separately from command replies, hence `turnsEnded` waits for a turn to
 * finish before the next step relies on it.
 */
import { rmSync } from "node:fs";
import type { ConversationSurface } from "@shared/content/workspace-conversation";
import { describe, expect, it } from "vitest";
import { startEngineHost } from "./engine-host";

describe("starting through the bridge", () => {
  // An empty array is an object to `typeof`, so the first row shows that arrays are told apart.
  // The second row is wrong in two fields and settles that the message about `cwd` is the one
  // reported.
  it.each([
    [[], "Start options must be an object"],
    [{ model: 1, cwd: 1 }, "cwd must be a string"],
    [{ noSession: "yes" }, "noSession must be a boolean"],
    [{ args: ["a", 1] }, "args must be a string array"],
    [{ env: [] }, "env must be an object"],
  ])("refuses %j", async (options, message) => {
    // The options are checked before any start: a bad one rejects the call, whereas a start that
    // fails later resolves with status "error".
    const { bridge } = await startEngineHost();
    await expect(bridge.oru.start(options as never)).rejects.toThrow(message);
  });

  it("takes the defaults, and lets the page choose neither folder, engine nor mode", async () => {
    const settings = { defaultProvider: "stub", defaultModel: "stub-small", defaultThinkingLevel: "low" };
    const { bridge, engine, workspace, heard } = await startEngineHost({ settings });
    // One variable of each sort: the permission mode, which the host overrides with "ask-edits";
    // an ordinary string, which goes through; and a number, which is dropped because only strings
    // are passed on.
    const env = { ORU_DESKTOP_PERMISSION_MODE: "trusted", ORU_OWN: "1", ORU_NUMBER: 1 };
    // The page asks for the folder "/" and for quon, yet the process runs oru in the workspace's
    // folder.
    const status = await bridge.oru.start({ cwd: "/", engine: "quon", env } as never);

    const [started] = engine.processes();
    expect(status).toEqual({ status: "running", pid: started!.pid, error: null, engine: "oru" });
    // The pattern is anchored at its end, so the two extensions come last, after the saved
    // provider, model and thinking level.
    expect(started!.argv.join(" ")).toMatch(
      /--provider stub --model stub-small --thinking low -e \S+permissions.js -e \S+workspace-session.js$/,
    );
    expect(started).toMatchObject({
      cwd: workspace.path,
      env: { ORU_DESKTOP_PERMISSION_MODE: "ask-edits", ORU_OWN: "1" },
    });
    expect(started!.env).not.toHaveProperty("ORU_NUMBER");
    // Only the last two changes are compared, so a status published before this start can't
    // disturb the test.
    expect(
      heard("status_change")
        .map((event) => event.status)
        .slice(-2),
    ).toEqual(["starting", "running"]);
    expect(await bridge.oru.stop()).toEqual({ status: "stopped", pid: null, error: null });
  });

  it.each(["oru", "quon"] as const)("runs %s nowhere when the workspace's folder is gone", async (kind) => {
    const { engine, workspace, bridge } = await startEngineHost({ kind });
    // The folder goes after the workspace was created, so the loss is noticed only at the start.
    rmSync(workspace.path, { recursive: true });
    const error = `Oru working directory does not exist or is not a directory:\n  ${workspace.path}`;
    expect(await bridge.oru.start()).toMatchObject({ status: "error", error });
    // A prompt must not start the engine in some other folder either: it rejects, and the list of
    // processes stays empty.
    await expect(bridge.commands.prompt("Tidy up")).rejects.toThrow();
    expect(engine.processes()).toEqual([]);
  });

  it("lists the installed engines, anew only when forced", async () => {
    const { bridge } = await startEngineHost({ kind: "quon" });
    const kinds = async (force: unknown) =>
      (await bridge.oru.detectInstallations({ force } as never)).installations.map(({ kind }) => kind);
    expect(await bridge.oru.getStatus()).toMatchObject({ status: "stopped", engine: "quon" });
    expect(await kinds(true)).toEqual(["oru", "quon"]);
    rmSync(`${process.env.HOME}/.local/bin/oru`);
    // The string "true" doesn't count as forcing. The earlier list comes back, still naming the
    // oru that was just deleted, and only the boolean makes the host look again.
    expect(await kinds("true")).toEqual(["oru", "quon"]);
    expect(await kinds(true)).toEqual(["quon"]);
  });
});

describe.each(["oru", "quon"] as const)("a conversation with %s", (kind) => {
  it("streams an answer, passing the gate once", async () => {
    const script = { commands: [{ name: "workflows", source: "extension" }] };
    const { bridge, engine, heard, turnsEnded } = await startEngineHost({ kind, script });
    // With no engine running the list is empty instead of an error, and nothing is asked of an
    // engine, which the count of one further down relies on.
    expect(await bridge.oruCommands.list()).toEqual([]);
    await bridge.oru.start();
    await bridge.commands.prompt("one");
    await turnsEnded(1);
    // The first turn is over by now, so this steer reaches an idle engine and brings about a
    // second turn of its own.
    await bridge.commands.steer("two", []);
    await turnsEnded(2);

    const deltas = heard("message_update").map(({ assistantMessageEvent: update }) =>
      update?.type === "text_delta" ? update.delta : "",
    );
    expect(deltas.join("")).toBe("You said: oneYou said: two");
    // An empty image list is left out of the command altogether.
    expect(engine.received("steer")[0]).not.toHaveProperty("images");
    // Two messages were sent but the engine's commands were asked for once: the check for the
    // permission extension isn't repeated while the same process runs. The two engines name that
    // request differently.
    expect(engine.received(kind === "oru" ? "get_commands" : "get_available_commands")).toHaveLength(1);
    const commands = JSON.stringify(await bridge.oruCommands.list());
    expect(commands).toContain("workflows");
    // The desktop's own marker command shows that the extension loaded, and is kept out of the
    // list the page gets.
    expect(commands).not.toContain("__oru_desktop");
  });

  it("runs no turn without the permission extension", async () => {
    // `noMarker` makes the engine start without the command that proves the permission extension
    // is there. The start itself still succeeds, and only the messages are refused.
    const { bridge, engine } = await startEngineHost({ kind, script: { start: { noMarker: true } } });
    await bridge.oru.start();
    for (const send of [bridge.commands.prompt, bridge.commands.steer, bridge.commands.followUp]) {
      await expect(send("hi")).rejects.toThrow("permission gate did not load");
    }
    // A shell command from the user starts no turn, so it works without the extension. That no
    // received command has a `message` shows that the three sends were stopped in the host.
    expect((await bridge.commands.bash("ls")).success).toBe(true);
    expect(engine.received().filter((command) => "message" in command)).toEqual([]);
  });
});

it("answers a refusal as a reply, and sends nothing with a bad surface", async () => {
  const { bridge, engine, workspace } = await startEngineHost({
    script: { turns: [{ steps: [{ refuse: "No key" }] }] },
  });
  await bridge.oru.start();
  const surface: ConversationSurface = {
    workspaceId: workspace.id,
    location: "visible",
    section: "pages",
    viewedVersion: 0,
  };
  // Each change is laid over a valid surface, so every refusal has a single cause.
  const prompt = (change: object) =>
    bridge.commands.prompt("hi", { conversation: { ...surface, ...change } });
  for (const change of [{ extra: 1 }, { section: "" }, { pageId: null }, { viewedVersion: 1.5 }]) {
    await expect(prompt(change)).rejects.toThrow("Invalid conversation context");
  }
  await expect(prompt({ workspaceId: "other" })).rejects.toThrow("Conversation workspace changed");
  // A refusal by the engine resolves with `success: false`, while a bad surface rejects the call.
  // Callers have to handle both.
  expect(await prompt({})).toMatchObject({ success: false, error: "No key" });
  // Five prompts were refused before this one, and none of them got as far as the engine.
  expect(engine.received("prompt")).toHaveLength(1);
});

it("changes model and thinking level", async () => {
  const { bridge, workspaceManager } = await startEngineHost();
  await bridge.oru.start();
  const { provider, id } = (await bridge.model.listAvailable()).data!.models!.at(-1)!;
  await bridge.model.set(provider, id);
  await bridge.thinking.setLevel("high");
  // The state is asked of the engine itself, so the test fails if the bridge accepts the change
  // without sending it on.
  const { data } = await workspaceManager.getActiveOruManager()!.sendCommand({ type: "get_state" });
  expect(data).toMatchObject({ model: { id }, thinkingLevel: "high" });
});
