/*
 * Runs the app against a scripted engine and checks which notification and activity state result
 * when a turn ends in a workspace that isn't in view. `leaveTurnBehind` starts the turn, holds it,
 * and moves to another workspace; a test then calls `release` and polls until the ending has
 * worked its way through the app. The order matters: a turn released before the switch would end
 * in view.
 */
import type { ActivationIntent } from "@shared/workspaces/workspace-activity";
import { installEngine } from "@test/support/engine";
import type { Step } from "@test/support/engine-script";
import { freshHome, tempDir } from "@test/support/sandbox";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { runApp } from "./running-app";

// `void` drops the return value, because Vitest treats a function returned from `beforeEach` as a
// cleanup.
beforeEach(() => void freshHome());

/** Starts a turn in the workspace "back", then looks at "front"; `ending` plays when the turn is released. */
async function leaveTurnBehind(ending: Step[]) {
  // The hold comes first, so no step of `ending` plays until `release` is called.
  const engine = installEngine({ turns: [{ steps: [{ hold: "turn" }, ...ending] }] });
  const app = await runApp();
  const { bridge, shell } = app;
  // Registered before the turn starts, so the app is shut down even when a later step fails. The
  // warning is answered in advance because quitting may ask for confirmation, and the wait keeps
  // this app from running on into the next test.
  onTestFinished(async () => {
    shell.dialogs.confirmWarning.mockResolvedValue(true);
    shell.app.quit();
    await vi.waitFor(() => expect(shell.app.exit).toHaveBeenCalled(), 15_000);
  });
  await bridge.settings.save(engine.settings());
  const back = await bridge.workspace.create("back", tempDir());
  const front = await bridge.workspace.create("front", tempDir());
  // Gives `undefined` when the workspace has no activity entry, which is what the tests expect
  // after it was viewed or removed.
  const state = async () => (await bridge.workspace.getActivity())[back.id]?.state;

  await bridge.workspace.setActive(back.id);
  await bridge.oru.start();
  await bridge.commands.prompt("go");
  // Without this wait the switch to "front" could happen before the turn is under way in "back".
  await expect.poll(state).toBe("working");
  await bridge.workspace.setActive(front.id);

  // A function, not a list, so that polling reads the calls made so far every time.
  const shown = () => shell.notifications.show.mock.calls.map(([options]) => options);
  return { ...app, back, state, shown, release: () => engine.release("turn") };
}

test("a turn that ends out of sight is announced, and a click leads back to it", async () => {
  const { bridge, window, back, state, shown, release } = await leaveTurnBehind([{ say: "Done." }]);
  const intents: ActivationIntent[] = [];
  bridge.onActivateWorkspace((intent) => intents.push(intent));
  release();
  await expect.poll(state).toBe("completed");
  await expect
    .poll(shown)
    .toMatchObject([{ title: "back", body: "Oru finished working. Click to open the finished session." }]);

  // Hidden first, so that a visible window afterwards can only be the click's doing.
  window.hide();
  shown()[0]?.onClick?.();
  expect(window.isVisible()).toBe(true);
  // The click both sends the intent to listeners and keeps it for a page that wasn't listening
  // yet. Taking it uses it up, hence `null` the second time.
  const intent = await bridge.workspace.takePendingActivation();
  expect(intent).toEqual({
    workspaceId: back.id,
    sessionPath: expect.any(String),
    runtimeId: expect.any(String),
  });
  expect(intents).toEqual([intent]);
  expect(await bridge.workspace.takePendingActivation()).toBeNull();

  // Viewing the workspace clears its finished state.
  await bridge.workspace.setActive(back.id);
  expect(await state()).toBeUndefined();
});

test("an engine that dies mid-turn fails its workspace; once that is removed, a click only shows the window", async () => {
  const { bridge, window, back, state, shown, release } = await leaveTurnBehind([{ exit: 1 }]);
  release();
  await expect.poll(state).toBe("failed");
  await expect.poll(shown).toMatchObject([{ body: expect.stringContaining("Oru stopped with an error.") }]);

  // The notification outlives its workspace, so the click still works but must leave no intent
  // that leads to a removed id.
  await bridge.workspace.remove(back.id);
  window.hide();
  shown()[0]?.onClick?.();
  expect(window.isVisible()).toBe(true);
  expect(await bridge.workspace.takePendingActivation()).toBeNull();
  expect(await state()).toBeUndefined();
});

/**
 * An error message followed by the end of the agent looks like a failed turn until
 * `auto_retry_start` arrives. The 800 ms pause leaves time for a premature "failed" notice to
 * appear.
 */
const brokenOff = { role: "assistant", content: [], stopReason: "error", errorMessage: "Overloaded" };
const retried: Step[] = [
  { emit: { type: "message_end", message: brokenOff } },
  { emit: { type: "agent_end" } },
  { emit: { type: "auto_retry_start", attempt: 1 } },
  { sleep: 800 },
  { emit: { type: "agent_start" } },
];
/**
 * An error inside a tool result belongs to the tool; the turn continues and must count as
 * completed.
 */
const failingTool = { name: "read", result: "No such file", isError: true };

test.each([
  ["breaks off with its provider's error", "failed", [{ fail: "Overloaded" }]],
  ["breaks off again when it is retried", "failed", [...retried, { fail: "Overloaded" }]],
  ["goes on when it is retried", "completed", [...retried, { say: "Done." }]],
  ["goes on after a tool's error", "completed", [{ tool: failingTool }, { say: "Done." }]],
] satisfies [string, string, Step[]][])(
  "a turn that %s is announced once as %s",
  async (_, outcome, ending) => {
    const { state, shown, release } = await leaveTurnBehind(ending);
    release();
    // Polls longer than Vitest's default of one second, which the 800 ms pause of a retry would
    // nearly use up.
    await expect.poll(state, { timeout: 5000 }).toBe(outcome);
    const body = outcome === "failed" ? "Oru stopped with an error." : "Oru finished working.";
    // Matching an array also compares its length, so a second notification fails the test.
    await expect.poll(shown).toMatchObject([{ body: expect.stringContaining(body) }]);
  },
);

// The dialog is left unanswered, so the turn stays open and the state rests at "needs-approval".
test("an engine's question asks for approval", async () => {
  const { state, shown, release } = await leaveTurnBehind([
    { dialog: { method: "confirm", title: "Sure?" } },
  ]);
  release();
  await expect.poll(state).toBe("needs-approval");
  await expect.poll(shown).toMatchObject([{ title: "back", body: "Oru is waiting for your approval." }]);
});
