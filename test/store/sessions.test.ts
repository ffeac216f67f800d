/*
 * Exercises how sessions are opened, switched, closed, launched, deleted and cloned, mostly with a
 * page on a host whose engine is scripted. A page keeps one conversation on view while
 * sessionRuntimes holds the tabs, whose engines may work on behind it. Many tests start calls
 * without awaiting them, because the outcome of overlapping calls is the point. One order of
 * events is fed to a scripted store instead.
 */
import { buildPlanningPrompt } from "@shared/sessions/planning-preamble";
import { sessionIdFromPath } from "@shared/sessions/session-id";
import type { SessionListEntry } from "@shared/sessions/types";
import type { SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import { createRepo } from "@test/support/git";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";
import { hostWithWorkspace, openPage, pageWithWorkspace } from "./page";
import { scriptedStore } from "./scripted-store";

/**
 * The turn says "Busy" and then stays open, which gives a tab that is at work for as long as a
 * test needs it.
 */
const HELD_TURN = { turns: [{ match: "work", steps: [{ say: "Busy" }, { hold: "end" }] }] };

test("start-up resumes the last session behind the view, and says when its history was cut", async () => {
  const { host, engine, folder } = await hostWithWorkspace();
  engine.pastSession({ cwd: folder, messages: Array.from({ length: 400 }, (_, index) => `m${index}`) });
  const page = await openPage(host);
  // Of the 400 messages the latest 150 are shown, and one notice above them makes 151. The last is
  // m399, so it is the oldest part that is cut.
  await page.until((now) => now.messages.length).toBe(151);
  expect(page.chat()[0]).toMatch(/^system: Showing the latest 150 of 400 messages/);
  expect(page.chat().at(-1)).toBe("assistant: m399");
  expect(page.state().currentView).toBe("home");

  // Skips the notice and reads the state afresh at each call. Equal ids before and after the
  // reload mean that the messages keep their identity.
  const ids = () =>
    page
      .state()
      .messages.slice(1)
      .map(({ id }) => id);
  const before = ids();
  await page.state().reloadActiveSession();
  expect(ids()).toEqual(before);
});

test("of a burst of switches only the last is made, also when it leads back", async () => {
  const { page, engine, folder } = await pageWithWorkspace();
  const [a, b, c] = ["a", "b", "c"].map((text) => engine.pastSession({ cwd: folder, messages: [text] }));
  // The three switches start together, so the later ones arrive while the first is under way.
  await Promise.all([a, b, c].map((path) => page.state().switchSession(path!, folder)));
  await page.untilChat(["user: c"]);
  await page.until((now) => now.sessionState?.sessionFile).toBe(c);
  expect(page.state()).toMatchObject({ currentView: "chat", composerFocusRequested: true });

  // With c already on view, this burst leaves for a and returns to c. The last target equals the
  // starting point, and must still win over the switch to a.
  await Promise.all([a, c].map((path) => page.state().switchSession(path!, folder)));
  await page.untilChat(["user: c"]);
  // None of the five switches may leave a second engine behind.
  expect(engine.processes()).toHaveLength(1);
});

test("a prompt sent while the last session resumes goes below its history", async () => {
  const { page, engine, folder } = await pageWithWorkspace();
  engine.pastSession({ cwd: folder, messages: ["old", "answer"] });
  // Not awaited, so that the prompt is sent while the history is still loading. The prompt has to
  // end up below the old lines and survive their arrival.
  void page.state().openLastSession();
  await page.say("new");
  expect(page.chat()).toEqual(["user: old", "assistant: answer", "user: new", "assistant: You said: new"]);
});

test("the session of a notification clicked during start-up wins over the last one", async () => {
  const { page, engine, folder } = await pageWithWorkspace();
  // Dated a minute back, which makes the other session the newest and thus the one that
  // openLastSession would pick. The clicked one can win just because it was asked for.
  const clicked = engine.pastSession({ cwd: folder, messages: ["clicked"], time: Date.now() - 60_000 });
  engine.pastSession({ cwd: folder, messages: ["last"] });
  await Promise.all([page.state().switchSession(clicked, folder), page.state().openLastSession()]);
  await page.untilChat(["user: clicked"]);
});

test("opening a session or closing the shown tab never passes through the empty chat", async () => {
  const { page, engine, folder } = await pageWithWorkspace();
  const [a, b] = ["a", "b"].map((text) => engine.pastSession({ cwd: folder, messages: [text] }));
  await page.state().switchSession(a!, folder);
  await page.untilChat(["user: a"]);
  let wasEmpty = false;
  // The subscriber sees each change of the store, and the flag stays set once it is true, so even
  // a brief empty state is caught. No messages while sessionLoading is set is allowed, as the view
  // can then show that it loads.
  page.store.subscribe(({ messages, sessionLoading }) => {
    wasEmpty ||= messages.length === 0 && !sessionLoading;
  });

  await page.state().switchSession(b!, folder);
  await page.untilChat(["user: b"]);
  // Closing b has to fall back to the tab of a without clearing the chat in between.
  await page.state().closeSessionTab(page.state().activeSessionRuntimeId!);
  await page.untilChat(["user: a"]);
  expect(wasEmpty).toBe(false);
});

test("a failed switch says why and stops loading", async () => {
  const { page } = await pageWithWorkspace();
  await page.state().switchSession("/nowhere/a.jsonl");
  expect(page.chat()).toEqual([expect.stringMatching(/^system: Switch session error: /)]);
  expect(page.state().sessionLoading).toBe(false);
});

test("switching between running tabs brings each engine's commands and drops the other's status lines", async () => {
  // The turn below has no match, so the prompt "hello" is enough to make the engine set this
  // status line.
  const status = { dialog: { method: "setStatus", statusKey: "lint", statusText: "ok" } };
  const { page, engine, folder } = await pageWithWorkspace({ script: { turns: [{ steps: [status] }] } });
  const quonSession = engine.pastSession({ cwd: folder, kind: "quon", messages: ["from quon"] });
  await page.state().switchSession(quonSession, folder);
  await page.untilChat(["user: from quon"]);
  await page.state().createNewSession();
  await page.say("hello");
  expect(page.state()).toMatchObject({ oruEngine: "oru", extensionStatuses: { lint: "ok" } });

  // The script changes after the quon engine was first visited, so a command list remembered from
  // that visit would lack "only-now". The switch has to ask the engine again.
  engine.script({ commands: [{ name: "only-now", source: "prompt" }] });
  await page.state().switchSession(quonSession, folder);
  await page.until((now) => now.commands.map(({ name }) => name)).toContain("only-now");
  expect(page.state().oruEngine).toBe("quon");
  expect(page.state().extensionStatuses).toEqual({});
});

test("a new session leaves a working one running; closing that asks first", async () => {
  const { page, folder } = await pageWithWorkspace({ script: HELD_TURN });
  await page.state().sendPrompt("work");
  await page.until((now) => now.streamingContent).toBe("Busy");
  const working = page.state().activeSessionRuntimeId!;
  const workingFile = page.state().sessionState!.sessionFile!;

  await page.state().createNewSession();
  // The view is reset at once, while the new engine is still starting, and no question is asked,
  // because the working tab is not ended.
  expect(page.state()).toMatchObject({
    messages: [],
    isStreaming: false,
    oruStatus: "starting",
    confirmRequest: null,
  });
  await page.say("other");
  await page.state().switchSession(workingFile, folder);
  // Coming back finds the turn still held, with its text taken over from the tab that went on
  // running.
  await page.until((now) => [now.streamingContent, now.reattachedMidTurn]).toEqual(["Busy", true]);

  // Not awaited, since the call cannot finish before its question is answered. Answering no has to
  // leave the tab in place.
  void page.state().closeSessionTab(working);
  expect(await page.answer(false)).toMatchObject({ title: "Close session tab?" });
  expect(page.state().sessionRuntimes).toHaveProperty(working);
  // The closing and the answer run side by side; awaiting the closing first would wait forever for
  // an answer that is not given yet.
  await Promise.all([page.state().closeSessionTab(working), page.answer(true)]);
  await page.untilChat(["user: other", "assistant: You said: other"]);
  await page.idle();

  // This tab is idle, so it closes without a question. As it is the last one, the view ends up
  // with no session and a stopped engine.
  await page.state().closeSessionTab(page.state().activeSessionRuntimeId!);
  expect(page.state()).toMatchObject({
    messages: [],
    oruStatus: "stopped",
    sessionState: null,
    sessionLoading: false,
  });
  expect(page.state().sessionRuntimes).toEqual({});
});

test.each(["oru", "quon"] as const)(
  "a task on %s shows its prompt once; a refused one goes to the composer, and the reason stays in the chat",
  async (kind) => {
    const script = { turns: [{ match: "bad", steps: [{ refuse: "" }] }] };
    const { page, engine, workspace } = await pageWithWorkspace({ kind, script });
    // A prompt of nothing but blanks launches no task and reports false. The next one is sent
    // without its outer blanks, so " good " appears as "good".
    expect(await page.state().launchTask({ workspaceId: workspace.id, prompt: "  " })).toBe(false);
    expect(await page.state().launchTask({ workspaceId: workspace.id, prompt: " good " })).toBe(true);
    await page.untilChat(["user: good", "assistant: You said: good"]);

    await page.state().setPermissionMode("plan-readonly");
    await page.state().launchTask({ workspaceId: workspace.id, prompt: "bad" });
    await page.untilChat(["system: Error: Unknown error"]);
    await page.idle();
    // In the read-only planning mode the engine receives the prompt wrapped in planning
    // instructions, but the draft that comes back is the plain "bad" that was typed.
    expect(engine.received("prompt").at(-1)).toMatchObject({ message: buildPlanningPrompt("bad") });
    expect(page.state().returnedDrafts).toEqual({ [workspace.id]: { text: "bad", attachments: [] } });
    await page.state().reloadActiveSession();
    // After the reload the reason is the sole message left. Its id is built from the tab's runtime
    // id, so a tab "r1" would give "r1-prompt-refusal", the same at each load.
    await page
      .until((now) => now.messages.map(({ id }) => id))
      .toEqual([`${page.state().activeSessionRuntimeId}-prompt-refusal`]);
  },
);

test("a task stopped while its engine starts gives its prompt back", async () => {
  const { page, engine, workspace } = await pageWithWorkspace({ script: { start: { hold: "ready" } } });
  await page.state().launchTask({ workspaceId: workspace.id, prompt: "Do it" });
  // The page counts as streaming before the engine is ready, which is what makes a stop possible
  // at this stage.
  await page.until((now) => now.isStreaming).toBe(true);
  // The stop comes before the release, so the prompt is still with the host. It must be dropped
  // from the start-up and not sent once the engine is ready.
  await page.state().abort();
  engine.release("ready");
  await page.idle();
  expect(JSON.stringify(page.state().returnedDrafts)).toContain("Do it");
  expect(engine.received("prompt")).toEqual([]);
});

test("a conversation left while its engine started gets into the list once it is at work", async () => {
  const session = { path: "/late.jsonl" } as SessionListEntry;
  // Listing sessions is the one call with an answer here; the others are rejected.
  const { state } = scriptedStore({ session: { list: async () => [session] } });
  const runtime = { runtimeId: "late", active: false, activity: null } as SessionRuntimeInfo;
  state().handleSessionRuntime(runtime);
  // The step from no activity to "working" has to trigger a new listing, although this tab is not
  // the active one. Without it the conversation would stay out of the list.
  state().handleSessionRuntime({ ...runtime, activity: "working" });
  await expect.poll(() => state().sessionList).toEqual([session]);
});

test("a row of another folder opens in a workspace made for it", async () => {
  const { page, engine } = await pageWithWorkspace();
  const elsewhere = tempDir("elsewhere");
  engine.pastSession({ cwd: elsewhere, messages: ["far away"] });
  await page.state().refreshSessionList();
  await page.state().openSessionItem(page.state().sessionList[0]!);
  await page.untilChat(["user: far away"]);
  expect(page.state().activeWorkspace).toMatchObject({ name: "elsewhere", path: elsewhere });
});

test("a row of a folder that two workspaces share opens where its conversation is held", async () => {
  const folder = createRepo("app");
  const { page, host, workspace } = await pageWithWorkspace({ folder });
  await page.say("in the project");
  const { id: setId } = await host.bridge.repoSets.save({
    name: "Both",
    members: [
      { name: "app", sourcePath: folder, role: "main" },
      { name: "api", sourcePath: createRepo("api"), role: "linked" },
    ],
  });
  // The task works in the project's own folder, so the folder of a row no longer tells which
  // workspace it belongs to.
  await page.state().createLinkedTaskTab({ setId, mode: "inPlace" });
  await page.idle();
  await page.say("in the task");
  const task = page.state().activeWorkspace!;
  await page.until((now) => now.sessionList).toHaveLength(2);
  // Pairs each tab's workspace with the list row of its conversation, matched by session path.
  // That gives the expected workspace for each row, the project first and the task second.
  const rows = Object.values(page.state().sessionRuntimes).map(({ workspaceId, sessionPath }) => ({
    workspaceId,
    session: page.state().sessionList.find(({ path }) => path === sessionPath)!,
  }));
  expect(rows.map(({ workspaceId }) => workspaceId)).toEqual([workspace.id, task.id]);

  // The visits go project, task, task, project. That covers a change in both directions as well as
  // a row whose workspace is already active.
  for (const { workspaceId, session } of [...rows, rows[1]!, rows[0]!]) {
    await page.state().openSessionItem(session);
    await page.until((now) => now.sessionState?.sessionFile).toBe(session.path);
    expect(page.state().activeWorkspace?.id).toBe(workspaceId);
  }
});

test("deleting the session on view takes it off the list and the archive, and starts a new one", async () => {
  const { page } = await pageWithWorkspace();
  await page.say("hello");
  const path = page.state().sessionState!.sessionFile!;
  const sessionId = sessionIdFromPath(path);
  await page.state().archiveSession(sessionId);
  // The array form takes the id as one key, where a plain string would be split at any dots.
  expect(page.state().archivedSessions).toHaveProperty([sessionId]);

  expect(await page.state().deleteSession({ path, sessionId })).toMatchObject({ ok: true });
  expect(page.state().sessionList).toEqual([]);
  expect(page.state().archivedSessions).toEqual({});
  await page.idle();
  expect(page.chat()).toEqual([]);
  // A path that cannot be deleted is reported through the result, and the call does not throw.
  expect(await page.state().deleteSession({ path: "/nowhere/a.txt", sessionId })).toMatchObject({
    ok: false,
  });
});

test("a clone shows the same chat from a new file, below its parent in the lineage", async () => {
  const { page } = await pageWithWorkspace();
  await page.say("hello");
  const parent = page.state().sessionState!.sessionFile;
  await page.state().cloneBranch();
  // The chat looks the same before and after the clone, so the changed file is the sign that the
  // page has moved to it.
  await page.until((now) => now.sessionState?.sessionFile).not.toBe(parent);
  expect(page.chat()).toEqual(["user: hello", "assistant: You said: hello"]);
  await page.state().loadLineage();
  expect(page.state().lineage).toMatchObject([
    { path: parent, children: [{ path: page.state().sessionState?.sessionFile }] },
  ]);
});
