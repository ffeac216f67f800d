/*
 * Defines what counts as unfinished work: subagents that outlast their turn, a running turn, and a
 * message begun or queued. Actions that would end such work ask first, and refusing leaves
 * everything as it was. The last test marks the limit, a tab that looks active but has nothing to
 * lose.
 */
import { createRepo } from "@test/support/git";
import { describe, expect, test } from "vitest";
import { openPage, type Page, pageWithWorkspace } from "./page";

/**
 * Returns a poll and not a value, so each use has to be awaited together with its matcher.
 */
const statuses = (page: Page) => page.until((now) => now.subagentTasks.map(({ status }) => status));

describe.each(["oru", "quon"] as const)("on %s", (kind) => {
  test("subagents that outlast their turn are ended only when the user agrees, and are then stopped", async () => {
    const subagents = [{ agent: "scout", task: "Look around", hold: "never" }];
    const { page, engine, host, workspace } = await pageWithWorkspace({
      kind,
      script: { turns: [{ match: "delegate", steps: [{ subagents }] }] },
    });
    await page.say("delegate");
    await statuses(page).toEqual(["running"]);
    const tab = page.state().activeSessionRuntimeId!;
    await host.bridge.session.createNew();
    await page.untilChat([]);
    await page.idle();

    const { tabs } = host.workspaceManager;
    // The turn itself is over and another session is on view, yet the running subagent keeps the
    // old tab busy.
    expect([tabs.isAnswering, tabs.require(tab).isBusy]).toEqual([true, true]);
    const reloaded = await openPage(host);
    void reloaded.state().closeSessionTab(tab);
    expect(await reloaded.answer(false)).toMatchObject({ title: "Close session tab?" });
    void reloaded.state().changeWorkspaceFolder(workspace.id, "/");
    expect(await reloaded.answer(false)).toMatchObject({ title: "Oru is still working" });
    reloaded.close();

    await page.state().switchSession(tabs.require(tab).sessionPath!);
    await page.idle();
    await statuses(page).toEqual(["running"]);
    await page.state().setPermissionMode("ask-edits");
    expect(await page.answer(false)).toMatchObject({ title: "Stop what is running?" });
    // There is one process for each of the two sessions. Empty signal lists prove that refusing
    // did not touch either.
    expect(engine.processes().map(({ signals }) => signals)).toEqual([[], []]);
    const { oruPid } = page.state();
    await page.state().setPermissionMode("plan-readonly");
    await page.answer(true);
    // Changing the mode replaces the engine, so a new pid shows that the agreed restart took
    // place.
    await page.until((now) => now.oruPid).not.toBe(oruPid);
    await page.idle();
    expect(tabs.isAnswering).toBe(false);

    await page.say("delegate");
    await statuses(page).toContain("running");
    // An engine that dies this way cannot report the end of its subagents, so the task must be
    // marked as stopped without its help.
    process.kill(page.state().oruPid!, "SIGKILL");
    await statuses(page).not.toContain("running");
    expect([page.state().subagentTasks.at(-1)?.status, tabs.isAnswering]).toEqual(["stopped", false]);
  });

  test("closing a task's tab names the agent's work and the message begun there, where there is one", async () => {
    const { page } = await pageWithWorkspace({
      kind,
      folder: createRepo(),
      script: { turns: [{ match: "go", steps: [{ say: "Half" }, { hold: "never" }] }] },
    });
    await page.state().createWorktreeTab();
    await page.until((now) => now.oruStatus).toBe("running");
    const { id } = page.state().activeWorkspace!;
    async function question() {
      void page.state().removeWorkspace(id);
      // Cuts the message up to "on disk." and leaves the sentences about what is lost. With
      // nothing to lose, the rest is empty.
      return (await page.answer(false))?.message.replace(/.*on disk\.\s*/, "");
    }
    expect(await question()).toBe("");
    page.state().saveComposerDraft(id, { text: "And then", attachments: [] });
    expect(await question()).toBe("The message that you have begun there is lost.");
    page.state().saveComposerDraft(id, { text: "", attachments: [] });
    await page.state().sendPrompt("go");
    await page.until((now) => now.streamingContent).toBe("Half");
    expect(await question()).toBe("Oru is still working there, and is stopped.");

    await page.state().sendPrompt("And then");
    await page.until((now) => now.pendingSteering).toEqual(["And then"]);
    // A queued message is not in the composer, but it would be lost with the tab too, so the
    // question names it along with the work.
    expect(await question()).toMatch(/stopped\. The message that you have begun there is lost\.$/);
    const removed = page.state().removeWorkspace(id);
    await page.answer(true);
    await removed;
    await page.idle();
    // The user agreed to the loss, so the queued message must not return as a draft of a workspace
    // that is gone.
    expect(page.state().returnedDrafts).toEqual({});
  });

  test("the answered question of a command that ran no turn is no work", async () => {
    const dialog = { method: "confirm", title: "Sure?", message: "" };
    const { page, engine } = await pageWithWorkspace({
      kind,
      script: { turns: [{ match: "^/ask", steps: [{ local: true }, { dialog }] }] },
    });
    void page.state().sendPrompt("/ask");
    await page.until((now) => now.extensionUiRequest).not.toBeNull();
    const tab = () => page.state().sessionRuntimes[page.state().activeSessionRuntimeId!];
    page.state().dismissExtensionUi();
    // The activity still reads "needs-approval" after the question is gone, so activity alone
    // cannot decide whether there is work to protect.
    await expect.poll(() => [tab()?.activity, tab()?.hasQuestion]).toEqual(["needs-approval", undefined]);

    await page.state().setPermissionMode("ask-edits");
    expect(page.state().confirmRequest).toBeNull();
    // The second process is the engine restarted for the new mode, which went ahead without a
    // question.
    await expect.poll(() => engine.processes()).toHaveLength(2);
  });
});
