/*
 * Checks what becomes of work in the background, a workflow or a compaction, while the user opens
 * conversations, changes the permission mode or sends a message. The engine's script holds the
 * work at a named point until the test releases it. Each test therefore waits with untilAtWork
 * before it acts, so that the act surely meets running work.
 */
import { type Page, pageWithWorkspace } from "@test/store/page";
import type { EngineScript } from "@test/support/engine-script";
import { expect, test } from "vitest";
import { runsDirectory, writeRun } from "../stand-ins/engine/workflow-store.js";

/**
 * The agent stops at "read" until release is called with that name.
 */
const REVIEW: EngineScript = { workflows: { review: { agents: [{ label: "reader", hold: "read" }] } } };

async function openWorld(script: EngineScript) {
  const world = await pageWithWorkspace({ settings: { permissionMode: "ask-commands" }, script });
  await world.page.state().startOru();
  const tabs = () => Object.values(world.page.state().sessionRuntimes);
  return {
    ...world,
    // One busy tab is enough for true, while false needs all of them to be at rest.
    untilAtWork: (isAtWork = true) =>
      expect.poll(() => tabs().some((tab) => tab.worksInBackground)).toBe(isAtWork),
  };
}

async function openSix({ state, idle, say }: Page) {
  for (let count = 0; count < 6; count++) {
    await state().createNewSession();
    await idle();
    await say("Hi");
  }
}

const allowMore = ({ state }: Page) => state().setPermissionMode("trusted");

test.each<[string, (page: Page) => Promise<unknown>]>([
  ["six other conversations are opened", openSix],
  ["another one is begun", ({ state }) => state().createNewSession()],
  ["another permission mode is chosen", allowMore],
])("a workflow goes on while %s", async (_name, act) => {
  const { page, host, engine, untilAtWork } = await openWorld(REVIEW);
  await page.state().sendPrompt("/workflows run review");
  await untilAtWork();
  await act(page);
  await host.bridge.session.listRuntimes();
  await page.idle();

  // Released only after the act, so a workflow that the act had ended could not reach "completed".
  engine.release("read");
  await expect
    .poll(async () => (await host.bridge.workflows.list()).map(({ status }) => status))
    .toEqual(["completed"]);
});

test("a workflow that is resumed counts as work, and a stopped one no longer does", async () => {
  const { page, host, folder, workspace, untilAtWork } = await openWorld(REVIEW);
  await page.say("Hi");
  const { sessionId } = page.state().sessionState!;
  const agents = [{ id: 1, label: "reader", status: "error" }];
  // Writes a failed run straight into the store, tied to the current session, so there is
  // something to resume.
  writeRun(runsDirectory("oru", folder), { runId: "r", status: "failed", sessionId, agents });
  await host.bridge.workflows.control(workspace.id, "r", "resume");
  await untilAtWork(true);
  await host.bridge.workflows.control(workspace.id, "r", "stop");
  await untilAtWork(false);
});

test("a compaction goes on while another permission mode is chosen, which the next message brings", async () => {
  const { page, engine, untilAtWork } = await openWorld({ compact: { hold: "compacted" } });
  await page.say("Hi");
  // Not awaited, because the compaction is held until the release further down.
  void page.state().compactContext();
  await untilAtWork();
  await allowMore(page);
  // It uses no tools, so nobody is asked whether to stop it.
  await page.state().setPermissionMode("plan-readonly");
  expect(page.state().confirmRequest).toBeNull();

  engine.release("compacted");
  await page.until(() => page.chat().at(-1)).toBe("system: Context compacted.");
  // The new mode has not started another engine yet. The next message does, which makes two.
  expect(engine.processes()).toHaveLength(1);
  await page.say("Go on");
  expect(engine.processes()).toHaveLength(2);
});

test.each<[string, (page: Page) => Promise<unknown>]>([
  ["the user ends that", ({ state }) => state().restartOru("this")],
  ["it may have its rights again", allowMore],
])("a message that waits for a workflow with wider rights says so, until %s", async (_name, act) => {
  const { page, engine, untilAtWork } = await openWorld(REVIEW);
  await allowMore(page);
  await page.state().sendPrompt("/workflows run review");
  await untilAtWork();
  // Not awaited, since the change first asks whether to stop the workflow. The answer is no, so it
  // goes on with the wider rights it began with.
  const chosen = page.state().setPermissionMode("ask-commands");
  await page.answer(false);
  await chosen;
  // This message stays pending until the act ends the workflow or restores the wider mode, so
  // awaiting it here would block the test.
  const sent = page.state().sendPrompt("Go on");
  const waits = () => Object.values(page.state().sessionRuntimes).some((tab) => tab.waitsForAgents);
  await expect.poll(waits).toBe(true);
  await act(page);
  await sent;
  await page.idle();
  expect(waits()).toBe(false);
  expect(engine.received("prompt").at(-1)).toMatchObject({ message: "Go on" });
});
