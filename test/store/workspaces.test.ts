/*
 * Drives the store's workspace actions and compares what the page shows with what the host and the
 * engine report. Tests that go through a page let a host with engine sessions answer, and read the
 * result as state, as chat lines or as messages the engine received. Where the order of host
 * replies matters, a scripted store is used instead, and held calls are answered one by one.
 * Actions that ask the user something are started without awaiting them, because they settle only
 * after page.answer; awaiting them first would hang the test.
 */
import { existsSync, renameSync, rmSync } from "node:fs";
import { join } from "node:path";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import type { SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { commitFiles, createRepo, writeFiles } from "@test/support/git";
import { tempDir } from "@test/support/sandbox";
import { describe, expect, onTestFinished, test, vi } from "vitest";
import { breakFile, hostWithWorkspace, openPage, pageWithWorkspace } from "./page";
import { heldCall, scriptedStore } from "./scripted-store";

/**
 * Previewed together with editorDirty this counts as an unsaved file, and its name turns up in the
 * question "Discard unsaved changes to a.ts?".
 */
const FILE = { kind: "code", name: "a.ts", path: "/a.ts", relativePath: "a.ts" } as const;

/**
 * One id also gives the name and the path, so records for different ids differ in all three.
 */
const recordOf = (id: string): WorkspaceRecord => ({
  ...{ id, name: id, path: `/${id}` },
  ...{ kind: "folder", createdAt: 0, lastActiveAt: 0, color: "#ef4444" },
});

test("opening a folder makes and activates its workspace once; a file is refused", async () => {
  const { page } = await pageWithWorkspace();
  const beta = tempDir("beta");
  writeFiles(beta, { "a.txt": "" });
  // The refusal is both a false result and a system line in the chat, and it comes before any
  // workspace is made for the path.
  expect(await page.state().openFolderAsWorkspace(join(beta, "a.txt"))).toBe(false);
  expect(page.chat()).toEqual([`system: Cannot open as project — not a folder: ${join(beta, "a.txt")}`]);

  expect(await page.state().openFolderAsWorkspace(beta)).toBe(true);
  // A newly opened folder becomes active with its engine still stopped; only the second opening
  // below ends with it running.
  expect(page.state()).toMatchObject({
    activeWorkspace: { name: "beta" },
    currentView: "chat",
    oruStatus: "stopped",
  });
  // The trailing slash spells the same folder differently. It has to lead to the existing
  // workspace, so the list stays at two: the one from the setup and beta.
  await page.state().openFolderAsWorkspace(`${beta}/`);
  expect(page.state().oruStatus).toBe("running");
  expect(page.state().workspaces).toHaveLength(2);
});

test("a task that crosses a change of workspace leaves page and host in the same one", async () => {
  const { page, host, workspace } = await pageWithWorkspace();
  const beta = await host.bridge.workspace.create("beta", tempDir("beta"));
  await page.state().loadWorkspaces();
  // Both calls start in the same tick, before either has reached its end. The task is asked for
  // last, so its workspace must win on both sides.
  await Promise.all([
    page.state().activateWorkspace(beta.id),
    page.state().launchTask({ workspaceId: workspace.id, prompt: "go" }),
  ]);
  expect(page.state().activeWorkspace?.id).toBe(workspace.id);
  expect((await host.bridge.workspace.getActive())?.id).toBe(workspace.id);
  await page.untilChat(["user: go", "assistant: You said: go"]);

  await Promise.all([
    page.state().launchTask({ workspaceId: beta.id, prompt: "go" }),
    page.state().activateWorkspace(workspace.id),
  ]);
  // In this order no winner is prescribed. What counts is that the host's active workspace and the
  // page's are the same one, whichever that is.
  expect((await host.bridge.workspace.getActive())?.id).toBe(page.state().activeWorkspace?.id);
});

test("a workspace left while its last session opens shows no failure of that", async () => {
  const setActive = heldCall<WorkspaceRecord>();
  const openSession = heldCall<SessionRuntimeInfo>();
  // The session switch is held apart from the workspace change, so the test can let alpha become
  // active and then leave it while its session is still opening.
  const { state, chat } = scriptedStore({
    ui: { setEditorDirty: async () => {} },
    workspace: { setActive: setActive.call },
    session: { resumeTarget: async (folder) => `${folder}/session.jsonl`, switch: openSession.call },
  });
  const alpha = recordOf("alpha");
  // Not awaited: this activation can't finish while openSession is unanswered, and the test
  // rejects that call later.
  void state().activateWorkspace(alpha.id);
  await expect.poll(() => setActive.waiting).toHaveLength(1);
  await setActive.answer(0, alpha);
  await expect.poll(() => openSession.waiting).toHaveLength(1);

  // The host leaves alpha at once, but writes that down before it answers.
  void state().activateWorkspace("beta");
  await expect.poll(() => setActive.waiting).toHaveLength(2);
  // The failure belongs to alpha's session and arrives while the change to beta is still waiting
  // for its answer, so alpha is not yet replaced on the page.
  openSession.waiting[0]!.reject(new Error("Session project does not match the active workspace"));
  // setImmediate runs after the pending promise callbacks, so the rejection has been handled by
  // then. Without this wait the chat could be empty merely because nothing had run yet.
  await new Promise((settled) => setImmediate(settled));
  expect(chat()).toEqual([]);
  // The chat is checked a second time after beta has answered, in case the failure was only put
  // off until the change was complete.
  await setActive.answer(1, recordOf("beta"));
  expect(chat()).toEqual([]);
});

test("of the workspaces chosen while another opens only the last does, also when it leads back", async () => {
  const asked: string[] = [];
  const setActive = heldCall<WorkspaceRecord>();
  const { state } = scriptedStore({
    ui: { setEditorDirty: async () => {} },
    workspace: {
      setActive(id) {
        // The id is noted before the call is held, so asked tells which workspaces reached the
        // host and in what order.
        asked.push(id);
        return setActive.call();
      },
    },
  });
  const first = state().activateWorkspace("alpha");
  await expect.poll(() => asked).toHaveLength(1);
  // These three are chosen while alpha's request is unanswered. Beta and gamma are each overtaken
  // by a later choice, and the last one asks for the workspace that is already opening.
  const others = ["beta", "gamma", "alpha"].map((id) => state().activateWorkspace(id));
  await setActive.answer(0, recordOf("alpha"));
  // Overtaken choices give false. The last alpha gives true without a request of its own, which is
  // why the host was asked just once although four activations were made.
  expect(await Promise.all([first, ...others])).toEqual([true, false, false, true]);
  expect(asked).toEqual(["alpha"]);
});

test("what is sent while another workspace opens goes back to the composer it was typed in", async () => {
  const setActive = heldCall<WorkspaceRecord>();
  // The mock would reject if it were called, but the assertion at the end is stricter: the prompt
  // must not be sent to the host at all.
  const prompt = vi.fn().mockRejectedValue(new Error("Conversation workspace changed"));
  const { store, state } = scriptedStore({
    ui: { setEditorDirty: async () => {} },
    workspace: { setActive: setActive.call },
    commands: { prompt },
  });
  // Set directly, so that alpha is active with a running engine without any session having to be
  // opened through the scripted host.
  store.setState({ activeWorkspace: recordOf("alpha"), oruStatus: "running" });
  void state().activateWorkspace("beta");
  const draft = { text: "For alpha", attachments: [] };
  // Kept as a promise, since the send is decided only after the change of workspace has been
  // answered.
  const sent = state().sendPrompt(draft.text, { draft });
  await expect.poll(() => setActive.waiting).toHaveLength(1);
  await setActive.answer(0, recordOf("beta"));
  expect(await sent).toBe(false);
  // The draft is filed under alpha, where it was typed, and not under beta, which the user was
  // moving to.
  expect(state().returnedDrafts).toEqual({ alpha: draft });
  expect(prompt).not.toHaveBeenCalled();
});

test("what is asked of a conversation while another workspace opens doesn't reach that one's engine", async () => {
  // The hold keeps beta's turn open after "Busy", so beta is still streaming when the page comes
  // back to it. An abort that went astray would show as an ended turn.
  const turns = [{ match: "work", steps: [{ say: "Busy" }, { hold: "end" }] }];
  const { page, host, engine, workspace } = await pageWithWorkspace({ script: { turns } });
  const { state } = page;
  const beta = await host.bridge.workspace.create("beta", tempDir("beta"));
  await state().launchTask({ workspaceId: beta.id, prompt: "work" });
  await page.until((now) => now.streamingContent).toBe("Busy");
  await state().activateWorkspace(workspace.id);
  await page.say("hello");
  // These values are taken before leaving. Later they show that no thinking level, engine process
  // or session tab was changed by the calls made on the way.
  const level = state().sessionState?.thinkingLevel;
  const [processes, tabs] = [engine.processes().length, Object.keys(state().sessionRuntimes).length];

  const leaving = state().activateWorkspace(beta.id);
  // By now the host is on its way to the other workspace.
  await null;
  expect(state().activeWorkspace?.id).toBe(workspace.id);
  // All of these are issued while the page still shows the first workspace but the host is moving
  // to beta. They run alongside the activation, so each may get its turn before or after the
  // change.
  await Promise.all([
    state().abort(),
    state().cycleModel(),
    state().setModel("other", "model"),
    state().setThinkingLevel("low"),
    state().compactContext(),
    state().setSessionName("Alpha"),
    state().cloneBranch(),
    state().restartOru(),
    state().createNewSession(),
    leaving,
  ]);
  await page.until((now) => now.streamingContent).toBe("Busy");
  // Matches by the beginning of the type, so set_model and set_thinking cover longer names that
  // start the same way. Prompts don't match and may appear among the received messages.
  const changes = /^(abort|cycle_|set_(model|thinking|session)|compact|clone)/;
  expect(engine.received().filter(({ type }) => changes.test(type))).toEqual([]);
  // A restart or a new session that went through would not appear in the filtered messages, so
  // processes and tabs are counted separately.
  expect(engine.processes()).toHaveLength(processes);
  expect(Object.keys(state().sessionRuntimes)).toHaveLength(tabs);
  expect(state().sessionState?.thinkingLevel).toBe(level);

  // Once the page has settled on beta the same call does work, and the held turn ends. This shows
  // that the earlier abort had something it could have stopped.
  await state().abort();
  await page.untilChat(["user: work", "assistant: Busy"]);
});

test("a task that cannot start leaves its workspace's conversation on view", async () => {
  const { page, workspace } = await pageWithWorkspace();
  await page.say("hello");
  await page.state().openFolderAsWorkspace(tempDir("beta"));
  // Beta is on view when the launch is asked for. The page is expected to move to the task's
  // workspace, show its earlier conversation and add the error below it.
  await page.state().launchTask({ workspaceId: workspace.id, prompt: "go", isolated: true });
  await page.untilChat([
    "user: hello",
    "assistant: You said: hello",
    expect.stringMatching(/^system: Task launch error: /),
  ]);
});

test("a workspace whose engine is not allowed to start says why instead of loading for ever", async () => {
  const { host, engine, folder } = await hostWithWorkspace();
  engine.pastSession({ cwd: folder, messages: ["old", "answer"] });
  // Replaced before the page opens, because opening it resumes the past session and that is the
  // step which has to be refused.
  host.workspaceManager.tabs.sessionReadOptions = () => Promise.reject(new Error("No access"));
  const page = await openPage(host);
  // Status and message are polled as a pair, so both must hold in one and the same state.
  await page.until((now) => [now.oruStatus, now.oruError]).toEqual(["error", "No access"]);
  expect(page.state().sessionLoading).toBe(false);
});

test("a question of the workspace left behind is hidden unanswered and comes back", async () => {
  const script = { turns: [{ steps: [{ dialog: { method: "confirm", title: "Sure?" } }] }] };
  const { page, engine, workspace } = await pageWithWorkspace({ script });
  await page.state().sendPrompt("go");
  await page.until((now) => now.extensionUiRequest?.title).toBe("Sure?");
  await page.state().openFolderAsWorkspace(tempDir("beta"));
  // The dialog leaves the page, but the count of 1 keeps the question on record for the workspace
  // that was left.
  expect(page.state()).toMatchObject({
    extensionUiRequest: null,
    pendingPromptCounts: { [workspace.id]: 1 },
  });

  await page.state().activateWorkspace(workspace.id);
  await page.until((now) => now.extensionUiRequest?.title).toBe("Sure?");
  page.state().dismissExtensionUi();
  await page.idle();
  // An array in toMatchObject must also match in length. One response therefore means that leaving
  // the workspace sent none, and that the single answer came from the dismissal.
  expect(engine.received("extension_ui_response")).toMatchObject([{ confirmed: false }]);
});

test("removing the active workspace asks twice, then shows the next with nothing of the old left", async () => {
  const { page, host, workspace } = await pageWithWorkspace();
  const beta = await host.bridge.workspace.create("beta", tempDir("beta"));
  await page.say("hello");
  // The dirty file makes removal ask its second question. The grocery draft is dirty too, to show
  // below that it does not go with the workspace.
  page.store.setState({ previewTarget: FILE, editorDirty: true, groceryDraftDirty: true });
  page.state().saveComposerDraft(workspace.id, { text: "unsent", attachments: [] });
  page.state().setTerminalMaximized(workspace.id, true);
  // The content navigation is a store of its own, so it has to be cleared separately from the
  // page's state. Keeping getState itself lets each place() read the current value.
  const place = useContentNavigation.getState;
  place().section(workspace.id, "alpha", "files");

  let removal = page.state().removeWorkspace(workspace.id);
  expect(await page.answer(true)).toMatchObject({ title: "Remove workspace", danger: true });
  // Saying no to the second question cancels the whole removal, even though the first was answered
  // with yes.
  expect(await page.answer(false)).toMatchObject({ message: "Discard unsaved changes to a.ts?" });
  await removal;
  expect(page.state().activeWorkspace?.id).toBe(workspace.id);
  expect(place().target?.workspaceId).toBe(workspace.id);

  removal = page.state().removeWorkspace(workspace.id);
  await page.answer(true);
  await page.answer(true);
  await removal;
  await page.idle();
  // What belonged to the removed workspace is reset, while groceryDraftDirty stays true.
  expect(page.state()).toMatchObject({
    messages: [],
    previewTarget: null,
    editorDirty: false,
    groceryDraftDirty: true,
    maximizedTerminals: [],
  });
  expect(page.state().composerDrafts).toEqual({});
  expect(place().target).toBeNull();
  // Exactly one runtime is left and it is beta's, so the removed workspace's session is gone and
  // the next workspace has one.
  expect(Object.values(page.state().sessionRuntimes)).toMatchObject([{ workspaceId: beta.id }]);
});

test("a workspace whose removal can't be stored stays as it is, with its conversation", async () => {
  const { page, workspace } = await pageWithWorkspace();
  await page.say("hello");
  // breakFile returns the function that undoes the damage; it is called further down to show that
  // the same removal then succeeds.
  const repair = breakFile("workspaces.json");
  const removal = page.state().removeWorkspace(workspace.id);
  await page.answer(true);
  await removal;
  expect(page.state().workspaces).toMatchObject([{ id: workspace.id }]);
  // A second exchange proves that the engine behind the conversation survived the failed removal,
  // not only the entry in the list.
  await page.say("again");
  expect(page.chat()).toEqual([
    "user: hello",
    "assistant: You said: hello",
    expect.stringContaining("system: Remove workspace error: "),
    "user: again",
    "assistant: You said: again",
  ]);

  repair();
  const next = page.state().removeWorkspace(workspace.id);
  await page.answer(true);
  await next;
  // The only workspace can be removed as well, which leaves an empty list.
  expect(page.state().workspaces).toEqual([]);
});

test("the notices of a worktree tab outlast the loading of the session that follows", async () => {
  const folder = createRepo();
  const { page } = await pageWithWorkspace({ folder });
  await page.say("hello");
  // The change is not committed, so the new worktree can't contain it. That is what the notice in
  // the new tab tells the user.
  writeFiles(folder, { "README.md": "changed" });
  await page.state().createWorktreeTab();
  // Waiting for the session state and then for idle makes sure that the loading, which could have
  // replaced the chat, is over before the notice is looked for.
  await page.until((now) => now.sessionState).not.toBeNull();
  await page.idle();
  expect(page.chat()).toEqual([
    "system: This tab starts from the last commit. Uncommitted files remain in the source tab.",
  ]);

  const tab = page.state().activeWorkspace!;
  // An uncommitted change inside the worktree itself is why closing the tab leaves the directory
  // in place and names its path.
  writeFiles(tab.path, { "README.md": "unsaved" });
  void page.state().removeWorkspace(tab.id);
  expect(await page.answer(true)).toMatchObject({ title: "Close tab" });
  // Closing leads back to the source tab, and the notice comes after that tab's restored
  // conversation.
  await page.untilChat([
    "user: hello",
    "assistant: You said: hello",
    `system: Tab closed, but its uncommitted worktree was preserved at ${tab.path}`,
  ]);
});

test("an isolated tab made in front of another one begins at the project", async () => {
  const { page } = await pageWithWorkspace({ folder: createRepo() });
  await page.state().createWorktreeTab();
  const { id, path } = page.state().activeWorkspace!;
  // Committed on purpose: an uncommitted file would be missing from the second worktree in any
  // case and would prove nothing about where that one begins.
  commitFiles(path, { "task.txt": "of the first task" });
  await page.state().createWorktreeTab();
  const next = page.state().activeWorkspace!;
  expect(next.id).not.toBe(id);
  expect(existsSync(join(next.path, "task.txt"))).toBe(false);
});

test("what is typed into the editor while a worktree tab is being made is asked about", async () => {
  const { page, workspace } = await pageWithWorkspace({ folder: createRepo() });
  const made = page.state().createWorktreeTab();
  // Set after the call has begun, so a check made only at its start would have seen a clean
  // editor. The question must therefore come later, and a no leaves the user where they were.
  page.store.setState({ previewTarget: FILE, editorDirty: true });
  await page.answer(false);
  await made;
  expect(page.state()).toMatchObject({ activeWorkspace: { id: workspace.id }, editorDirty: true });
});

test("an isolated task gets a tab named by its first line; a plain folder can have none", async () => {
  const { page, workspace } = await pageWithWorkspace({ folder: createRepo() });
  // The first line has 80 characters and the tab's name keeps 60 of them. The prompt itself
  // reaches the engine whole, with its line break.
  const prompt = `${"x".repeat(80)}\r\nmore`;
  expect(await page.state().launchTask({ workspaceId: workspace.id, prompt, isolated: true })).toBe(true);
  expect(page.state().activeWorkspace).toMatchObject({ kind: "worktree", name: "x".repeat(60) });
  await page.untilChat([`user: ${prompt}`, `assistant: You said: ${prompt}`]);

  await page.state().openFolderAsWorkspace(tempDir("plain"));
  await page.state().createWorktreeTab();
  expect(page.chat()).toEqual([expect.stringContaining("This project is not a Git repository.")]);
});

test("a linked task opens as a tab, and closing it says what stays", async () => {
  const { page, host } = await pageWithWorkspace();
  const members = [
    { name: "app", sourcePath: createRepo("app"), role: "main" as const },
    { name: "lib", sourcePath: createRepo("lib"), role: "linked" as const },
  ];
  const { id: setId } = await host.bridge.repoSets.save({ name: "Both", members });
  // An unknown set makes the call reject, where a successful one resolves to true.
  await expect(page.state().createLinkedTaskTab({ setId: "unknown", mode: "inPlace" })).rejects.toThrow();
  expect(await page.state().createLinkedTaskTab({ setId, mode: "inPlace" })).toBe(true);
  expect(page.state()).toMatchObject({ currentView: "chat", activeWorkspace: { kind: "repoSet" } });
  await page.say("hello");
  expect(page.chat()).toEqual(["user: hello", "assistant: You said: hello"]);

  // Starts closing, declines and returns the wording of the question. Because it declines, the tab
  // stays open and can be asked about again.
  const questionOnClosing = async (id: string) => {
    void page.state().removeWorkspace(id);
    return (await page.answer(false))?.message;
  };
  // The whole storage is replaced by an object with one key, a page draft of the given workspace.
  // Each call drops the draft of the call before.
  const beginPage = (id: string) =>
    vi.stubGlobal("localStorage", { [`content-draft:${id}:pages:home`]: "{}" });
  // Registered with the test, so the global is restored even when an assertion below fails.
  onTestFinished(() => void vi.unstubAllGlobals());

  const { id: inPlace } = page.state().activeWorkspace!;
  // The pattern is anchored at the end, so without a draft nothing about pages may follow this
  // sentence.
  expect(await questionOnClosing(inPlace)).toMatch(/Your repositories and their files do not change\.$/);
  beginPage(inPlace);
  expect(await questionOnClosing(inPlace)).toMatch(/change\. Unsaved changes to its pages are lost\.$/);

  await page.state().createLinkedTaskTab({ setId, mode: "isolated" });
  const { id: isolated } = page.state().activeWorkspace!;
  beginPage(isolated);
  // For an isolated task the loss depends on the worktree being removed, so the wording differs
  // from the one for work in place.
  expect(await questionOnClosing(isolated)).toMatch(
    /Unsaved changes to its pages are lost with a removed worktree\.$/,
  );
});

test("renaming, re-pointing and reordering", async () => {
  const { page, workspace, engine } = await pageWithWorkspace();
  const { renameWorkspace, changeWorkspaceFolder, workspaceWithFolder, reorderProjectTab } = page.state();
  // A name of 181 characters is refused with false; the next line shows that surrounding spaces
  // are trimmed rather than refused.
  expect(await renameWorkspace(workspace.id, "x".repeat(181))).toBe(false);
  expect(await renameWorkspace(workspace.id, " Gamma ")).toBe(true);
  expect(page.state().activeWorkspace?.name).toBe("Gamma");

  // The engine runs before the folder changes, so the change has to end with a running engine
  // whose directory is the new folder.
  await page.state().startOru();
  const moved = tempDir("moved");
  await changeWorkspaceFolder(workspace.id, moved);
  expect(page.state().oruStatus).toBe("running");
  expect(engine.processes().at(-1)?.cwd).toBe(moved);

  // Unsaved edits of a file that moved with its project are no reason to ask.
  writeFiles(moved, { "a.txt": "1" });
  const open = { kind: "code", name: "a.txt", relativePath: "a.txt" } as const;
  await page.state().setPreviewTarget({ ...open, path: join(moved, "a.txt") });
  page.state().setEditorDirty(true);
  const movedAgain = `${moved}-again`;
  // The folder is renamed on disk first, so the previewed path no longer exists when the workspace
  // is pointed at the new place. No answer is given here, so a question would leave the next await
  // hanging.
  renameSync(moved, movedAgain);
  await changeWorkspaceFolder(workspace.id, movedAgain);
  expect(page.state().previewTarget).toEqual({ ...open, path: join(movedAgain, "a.txt") });

  const beta = (await workspaceWithFolder(tempDir("beta")))!;
  // Beta was added last and already stands after the other tab. The order doesn't change, so
  // nothing is stored.
  reorderProjectTab(beta.id, workspace.id, "after");
  expect(page.env.rememberProjectTabOrder).not.toHaveBeenCalled();
  reorderProjectTab(beta.id, workspace.id, "before");
  expect(page.env.rememberProjectTabOrder).toHaveBeenCalledExactlyOnceWith([beta.id, workspace.id]);
});

test("a conversation whose folder is gone goes on in the folder that the user chooses", async () => {
  const { host, engine, folder, workspace } = await hostWithWorkspace();
  engine.pastSession({ cwd: folder, messages: ["old", "answer"] });
  // Removed before the page opens, so resuming the session meets a missing folder from the start.
  rmSync(folder, { recursive: true });
  const page = await openPage(host);
  await page.until((now) => now.oruStatus).toBe("error");
  const draft = { text: "hello", attachments: [] };
  expect(await page.state().sendPrompt("hello", { draft })).toBe(false);
  expect(page.state().returnedDrafts).toEqual({ [workspace.id]: draft });
  // The old messages can be read although no engine could start for them.
  await page.untilChat(["user: old", "assistant: answer"]);

  const moved = tempDir("moved");
  await page.state().changeWorkspaceFolder(workspace.id, moved);
  await page.untilChat(["user: old", "assistant: answer"]);
  // One process in total, in the new folder: none was started for the missing one.
  expect(engine.processes().map(({ cwd }) => cwd)).toEqual([moved]);
});

describe("a workspace with allow rules of its own", () => {
  // Rules and past session are both in place before the page opens, since the question is raised
  // while that session resumes.
  async function resumeInWorkspaceWithRules() {
    const world = await hostWithWorkspace();
    const rules = { version: 1, rules: [{ action: "allow", tool: "bash" }] };
    writeFiles(world.folder, { ".oru-desktop/permission-rules.json": JSON.stringify(rules) });
    world.engine.pastSession({ cwd: world.folder, messages: ["old"] });
    return { ...world, page: await openPage(world.host) };
  }

  test("is asked about when its session resumes, and only once", async () => {
    const { page, host, folder } = await resumeInWorkspaceWithRules();
    expect(await page.answer(true)).toMatchObject({
      title: "Trust this workspace?",
      detail: folder,
      focusCancel: true,
    });
    await page.until((now) => now.settings?.permissionRulesAckWorkspaces).toEqual([folder]);
    expect(await host.bridge.permissionRules.workspaceStatus()).toMatchObject({ trusted: true });
    // The folder has been acknowledged by now, so asking again must not bring up another request.
    await page.state().maybeWarnWorkspacePermissionRules();
    expect(page.state().confirmRequest).toBeNull();
  });

  test("trusts nothing when another workspace became active before the answer", async () => {
    const { page, host, workspace } = await resumeInWorkspaceWithRules();
    await page.until((now) => now.confirmRequest).not.toBeNull();
    // Asked for once more while the first question is still open. Only one answer is given below,
    // and this promise has to settle with it.
    const notice = page.state().maybeWarnWorkspacePermissionRules();
    await page.state().openFolderAsWorkspace(tempDir("beta"));
    await page.answer(true);
    await notice;

    expect(await host.bridge.permissionRules.workspaceStatus()).toMatchObject({ trusted: false });
    // workspaceStatus takes no workspace and reports on the active one. The host must go back to
    // the first workspace to show that the late yes was not recorded there either.
    await host.bridge.workspace.setActive(workspace.id);
    expect(await host.bridge.permissionRules.workspaceStatus()).toMatchObject({
      trusted: false,
      acknowledged: false,
    });
  });
});
