/*
 * Covers conversations that can be read although no engine can run for them: one whose folder is
 * gone, and one whose engine crashes at the start. The first opens as a stored conversation beside
 * the normal chat state, until a chosen folder turns it into a live session.
 */
import { rmSync } from "node:fs";
import { tempDir } from "@test/support/sandbox";
import { expect, test, vi } from "vitest";
import { chatOf, hostWithWorkspace, openPage } from "./page";

test("a closed task's conversation can be read, adds no project, and goes on in the folder that is chosen", async () => {
  const { engine, host, folder } = await hostWithWorkspace();
  const checkout = tempDir("checkout");
  const path = engine.pastSession({ cwd: checkout, messages: ["Old question", "Old answer"] });
  // The conversation is recorded first and its folder removed afterwards, so the row points to a
  // working directory that no longer exists.
  rmSync(checkout, { recursive: true });
  const page = await openPage(host);
  await page.state().refreshSessionList();
  const row = page.state().sessionList.find((session) => session.path === path)!;

  await page.state().openSessionItem(row);
  expect(page.state().storedConversation?.messages.map(({ content }) => content)).toEqual([
    "Old question",
    "Old answer",
  ]);
  // Reading must leave no trace: the project list is unchanged and no engine has been started.
  expect(page.state().workspaces.map((workspace) => workspace.path)).toEqual([folder]);
  expect(engine.processes()).toEqual([]);

  page.state().closeStoredConversation();
  // Replaces the last path segment, so that the row names a file that does not exist. The failure
  // must appear in the chat and leave no stored conversation open.
  const gone = { ...row, path: path.replace(/[^/]+$/, "gone.jsonl") };
  await page.state().openSessionItem(gone);
  expect(page.state().storedConversation).toBeNull();
  expect(page.chat()).toEqual([expect.stringMatching(/^system: Switch session error: .*gone\.jsonl/)]);

  await page.state().openSessionItem(row);
  const chosen = tempDir("chosen");
  vi.spyOn(host.shell.dialogs, "open").mockResolvedValue([chosen]);
  await page.state().continueStoredConversation();
  await page.idle();
  expect(chatOf(page.store)).toEqual(["user: Old question", "assistant: Old answer"]);
  expect(page.state()).toMatchObject({ storedConversation: null, activeWorkspace: { path: chosen } });
  expect(engine.processes().map(({ cwd }) => cwd)).toEqual([chosen]);

  // From the first project, the same row must now lead to the chosen folder's workspace and not to
  // the read-only view again.
  await page.state().activateWorkspace(page.state().workspaces.find(({ path }) => path === folder)!.id);
  await page.state().openSessionItem(row);
  expect(page.state()).toMatchObject({ storedConversation: null, activeWorkspace: { path: chosen } });
});

test("a conversation whose engine can't start can still be read, and loads anew once it does", async () => {
  const { engine, host, folder } = await hostWithWorkspace({ script: { start: { crash: 2 } } });
  engine.pastSession({ cwd: folder, messages: ["Old question", "Old answer"] });
  const page = await openPage(host);
  await page.until((now) => now.oruStatus).toBe("error");
  await page.untilChat(["user: Old question", "assistant: Old answer"]);
  await page.state().startOru();
  await page.say("hello");
  // The history was already on screen before the engine ran, so its loading must replace those
  // lines and not add them again.
  expect(page.chat()).toEqual([
    "user: Old question",
    "assistant: Old answer",
    "user: hello",
    "assistant: You said: hello",
  ]);
});
