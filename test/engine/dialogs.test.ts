/*
 * Checks when an engine's questions reach the page and how they end: answered, cancelled, refused
 * or expired. `hostAsking` plays the steps as a turn and returns once the prompt is accepted, so
 * what follows is polled for. Two views are compared throughout: `shown` lists the ids the page
 * has heard of so far, and `getPendingPrompts` counts the open questions per workspace, shown or
 * not.
 */
import { HeldDialogs } from "@main/conversation/held-dialogs";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import type { Step } from "@test/support/engine-script";
import { tempDir } from "@test/support/sandbox";
import { expect, it } from "vitest";
import { startEngineHost } from "./engine-host";

const request = (id: string, more: object = {}) => ({
  type: "extension_ui_request" as const,
  id,
  method: "confirm" as const,
  ...more,
});

/** The questions of a run last no longer than it does. */
const goesOn = { hold: "the end" };

/**
 * The first question is already on its way when this returns. `ask` can be called again after
 * `openSecondWorkspace`, and then starts a second engine with the same script in the workspace
 * that has become active.
 */
async function hostAsking(steps: Step[], kind?: AgentEngineKind) {
  const host = await startEngineHost({ kind, script: { turns: [{ steps }] } });
  const ask = async () => {
    await host.bridge.oru.start();
    await host.bridge.commands.prompt("go");
  };
  const openSecondWorkspace = async () => {
    const { id } = await host.bridge.workspace.create("Other", tempDir("other"));
    return host.bridge.workspace.setActive(id);
  };
  await ask();
  return { ...host, ask, openSecondWorkspace, shown: () => host.dialogs().map(({ id }) => id) };
}

it("shows one dialog at a time, and drops them when the engine stops", async () => {
  const { bridge, workspace, shown } = await hostAsking([
    { emit: request("a") },
    { emit: request("b") },
    goesOn,
  ]);
  // Both questions count as pending, although the page has been shown only the first.
  await expect.poll(bridge.ui.getPendingPrompts).toEqual({ [workspace.id]: 2 });
  expect(shown()).toEqual(["a"]);
  await bridge.ui.respondConfirm("a", true);
  await expect.poll(shown).toEqual(["a", "b"]);
  await bridge.oru.stop();
  expect(await bridge.ui.getPendingPrompts()).toEqual({});
});

it("holds a background dialog until its workspace is flushed, and answers the engine that asked", async () => {
  // The hold keeps the engine from asking until the other workspace is active, so the question
  // surely arrives in the background.
  const host = await hostAsking([{ hold: "away" }, { dialog: { method: "input", title: "Name?" } }]);
  const { bridge, workspace, engine, shown } = host;
  const other = await host.openSecondWorkspace();
  engine.release("away");
  await expect.poll(bridge.ui.getPendingPrompts).toEqual({ [workspace.id]: 1 });
  // Neither a flush while another workspace is active nor the switch back shows the dialog. It
  // takes a flush of the workspace that is active.
  await bridge.ui.flushPendingPrompts(workspace.id);
  await bridge.workspace.setActive(workspace.id);
  expect(shown()).toEqual([]);

  await bridge.ui.flushPendingPrompts(workspace.id);
  await expect.poll(shown).toHaveLength(1);
  // The workspace is left once more before the answer, which must still find the engine that asked
  // and not the one now on show.
  await bridge.workspace.setActive(other.id);
  await bridge.ui.respondInput(shown()[0]!, "Ada");
  await expect.poll(() => engine.received("extension_ui_response")).toMatchObject([{ value: "Ada" }]);
  await expect.poll(() => engine.sent("agent_end")).toHaveLength(1);
  // The engine did end its turn, but in the background, so the page isn't told.
  expect(host.heard("agent_end")).toEqual([]);
});

it("gives an approval to the engine on show when two use the same id", async () => {
  const { bridge, workspace, engine, ask, openSecondWorkspace, shown } = await hostAsking([
    { emit: request("same") },
    goesOn,
  ]);
  await expect.poll(shown).toHaveLength(1);
  const other = await openSecondWorkspace();
  await ask();
  // Two entries with one id: the second engine's question is shown at once, because each workspace
  // has its own queue.
  await expect.poll(shown).toHaveLength(2);
  await bridge.workspace.setActive(workspace.id);
  await bridge.ui.flushPendingPrompts(workspace.id);
  await bridge.ui.respondConfirm("same", true);

  // Processes are listed in the order they started, so [true, false] means that only the first
  // workspace's engine got the approval.
  const answered = () => engine.processes().map(({ received }) => received.some((frame) => frame.confirmed));
  await expect.poll(answered).toEqual([true, false]);
  expect(await bridge.ui.getPendingPrompts()).toEqual({ [other.id]: 1 });
});

it("shows the next dialog after the engine cancelled one", async () => {
  const { shown } = await hostAsking([
    { dialog: { method: "confirm", timeout: 20 } },
    { emit: request("next") },
    goesOn,
  ]);
  await expect.poll(shown).toEqual([expect.any(String), "next"]);
});

it.each<AgentEngineKind>(["oru", "quon"])("refuses what an aborted run of %s asked", async (kind) => {
  // The second step waits for its answer, which keeps the run open until the abort.
  const steps = [{ emit: request("a") }, { dialog: { method: "input", id: "b" } }];
  const { bridge, engine, heard, shown } = await hostAsking(steps, kind);
  await expect.poll(async () => Object.values(await bridge.ui.getPendingPrompts())).toEqual([2]);

  await bridge.commands.abort();
  await expect.poll(() => heard("agent_end")).toHaveLength(1);
  expect(await bridge.ui.getPendingPrompts()).toEqual({});
  // Each question is refused in the form its method expects: `confirmed: false` for a
  // confirmation, an empty value for an input. The one that was never shown is answered as well.
  expect(engine.received("extension_ui_response")).toMatchObject([
    { id: "a", confirmed: false },
    { id: "b", value: "" },
  ]);
  // The page has "a" on screen and must be told to close it.
  expect(heard("extension_ui_request")).toContainEqual(
    expect.objectContaining({ method: "cancel", targetId: "a" }),
  );

  await bridge.commands.prompt("go on");
  // The next run asks under the same id and is shown, so the refused question leaves nothing
  // behind that blocks it.
  await expect.poll(shown).toEqual(["a", "a"]);
});

it("refuses what a run left open as it ended, and keeps what was asked outside of it", async () => {
  const { bridge, engine, shown, workspace } = await hostAsking([{ emit: request("a") }]);
  await expect.poll(() => engine.received("extension_ui_response")).toMatchObject([{ id: "a" }]);
  // Here the run ends first and "b" is asked after it. Such a question belongs to no run, so the
  // abort below leaves it pending.
  engine.script({ turns: [{ steps: [{ emit: { type: "agent_end" } }, { emit: request("b") }, goesOn] }] });
  await bridge.commands.prompt("go on");
  await expect.poll(shown).toEqual(["a", "b"]);
  await bridge.commands.abort();
  expect(await bridge.ui.getPendingPrompts()).toEqual({ [workspace.id]: 1 });
});

it("never shows an expired dialog again", () => {
  let now = 0;
  // The clock is passed in, so time moves only when the test sets `now`.
  const dialogs = new HeldDialogs(() => now);
  for (const dialog of [request("a", { timeout: 5000 }), request("b", { timeout: 5000 }), request("c")])
    dialogs.add(dialog, true);
  // At exactly 5000 a timeout of 5000 has run out. `keepDelivered` then has nothing to show again,
  // and `promote` passes over "b" to "c", which has no timeout.
  now = 5000;
  expect(dialogs.count()).toBe(2);
  expect(dialogs.keepDelivered()).toBeUndefined();
  expect(dialogs.promote()?.id).toBe("c");
});
