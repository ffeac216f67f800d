/*
 * Runs the whole host on the fake shell to check its window and, above all, what must be asked
 * before the window closes, reloads or the process ends. Questions go through the `confirmWarning`
 * mock, whose default answer is to carry on without closing; a test sets another answer where it
 * wants the loss accepted. Reports from the page have no reply, so a call such as `getVersion`
 * follows them as a round trip before the result is checked. The engine, the consultants and the
 * git hooks are held at a known point, so that work is surely under way when the question comes.
 */
import { existsSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { placeWindow } from "@main/app/window/window-placement";
import { CommsRefreshLoop } from "@main/comms/refresh-loop";
import { appLog } from "@main/log/app-log";
import { getGuiDataPath } from "@main/storage/app-data-paths";
import { workspaceTrustStore } from "@main/trust/workspace-trust";
import { WorkspaceManager } from "@main/workspaces/workspace-manager";
import { installConsultants } from "@test/support/consultants";
import { installEngine } from "@test/support/engine";
import { addHook, createRepo, writeFiles } from "@test/support/git";
import { freshHome, tempDir } from "@test/support/sandbox";
import { setEnv } from "@test/support/stand-ins";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { runApp } from "./running-app";

beforeEach(() => void freshHome());
afterEach(() => vi.restoreAllMocks());

// The first row is centred: 100 + (1920 - 1280) / 2 = 420 across, and 30 + (1051 - 820) / 2 =
// 145.5, rounded to 146, down. In smaller areas a margin of 24 stays on each side, so 1000 gives
// 1000 - 48 = 952. The last row is below the usual minimum of 800 by 600, so the minimum shrinks
// to the window's own size of 652 by 452.
test.each([
  [[100, 30, 1920, 1051], [420, 146, 1280, 820], 800, 600],
  [[0, 0, 1000, 700], [24, 24, 952, 652], 800, 600],
  [[0, 0, 700, 500], [24, 24, 652, 452], 652, 452],
] as const)(
  "in the work area %j the window stands at %j",
  ([x, y, width, height], bounds, minWidth, minHeight) => {
    const placement = placeWindow({ x, y, width, height });
    // Compares by position, so the bounds have to keep the key order x, y, width, height.
    expect(Object.values(placement.bounds)).toEqual(bounds);
    expect(placement).toMatchObject({ minWidth, minHeight });
  },
);

test("only web links leave the window", async () => {
  const { shell, window } = await runApp();
  // Neither the mail link nor the file path is handed to the opener; only the web address gets
  // through.
  for (const url of ["mailto:a@b.example", "file:///etc/passwd", "https://a.example/"]) {
    window.events.openRequested.emit(url);
  }
  expect(shell.opener.openUrl.mock.calls).toEqual([["https://a.example/"]]);
});

test("previews follow the trust of the active workspace at each moment", async () => {
  const { window, bridge } = await runApp();
  // The page's options contain a function and not a fixed value, so the answer changes without a
  // new window. It is false with no workspace, false with an active one that is not trusted yet,
  // and true once its path is trusted.
  expect(window.options?.isPreviewTrusted()).toBe(false);
  const { id, path } = await bridge.workspace.create("a", tempDir());
  await bridge.workspace.setActive(id);
  expect(window.options?.isPreviewTrusted()).toBe(false);
  await workspaceTrustStore.trust(path);
  expect(window.options?.isPreviewTrusted()).toBe(true);
});

test("the window takes computed colours as its background, and nothing else", async () => {
  const { window, bridge } = await runApp();
  const accepted = ["rgb(10, 20, 30)", "rgba(10, 20, 30, .5)", "rgba(0, 0, 255, 0)"];
  // The form must match exactly: 256 is out of range, the blanks after the commas are needed,
  // "1.0" is not how a computed alpha is written, and a line break at the end is refused too. The
  // number goes past the type check to show that the value is also checked at run time.
  const refused = [
    "rgb(256, 0, 0)",
    "rgb(1,2,3)",
    "rgba(1, 2, 3, 1.0)",
    "#fff",
    "rgb(1, 2, 3)\n",
    7 as never,
  ];
  for (const color of [...accepted, ...refused]) await bridge.themes.setWindowBackground(color);
  expect(window.setBackgroundColor.mock.calls.flat()).toEqual(accepted);
});

test("the menu reaches the focused page and follows the language", async () => {
  const { window, bridge, clickMenu } = await runApp();
  const actions: string[] = [];
  bridge.onMenuAction((action) => actions.push(action));
  // The click while the window is hidden must not reach the page, which is why only the later
  // action is in the list at the end.
  window.hide();
  clickMenu("New Session");
  window.show();
  await bridge.settings.save({ language: "zh-CN" });
  clickMenu("打开项目...");
  await expect.poll(() => actions).toEqual(["menu:open-project"]);
});

describe("unsaved edits", () => {
  type App = Awaited<ReturnType<typeof runApp>>;
  // Each way has a name, the step that sets it off and a check whether it has really happened.
  const ways: [string, (app: App) => void, (app: App) => boolean][] = [
    ["close", ({ window }) => window.close(), ({ window }) => window.isDestroyed()],
    ["quit", ({ shell }) => shell.app.quit(), ({ shell }) => shell.app.exit.mock.calls.length > 0],
    ["reload", (app) => app.clickMenu("Force Reload"), ({ window }) => window.reload.mock.calls.length > 0],
  ];

  test.each(ways)("%s asks, and goes on only after a discard", async (_name, act, hasHappened) => {
    const app = await runApp();
    const { confirmWarning } = app.shell.dialogs;
    const keptEdits = () => readdirSync(getGuiDataPath("file-edits"));
    await app.editFile("notes.md");
    await app.bridge.files.keepEdits("/harbour/notes.md", { text: "Ferries", savedDigest: "" });
    app.window.hide();

    // The second call comes while the first question is still open and must not lead to another
    // one.
    act(app);
    act(app);
    // By the time this round trip is answered the question has been asked and declined, so the
    // checks below see the settled state.
    await app.bridge.system.getVersion();
    expect(confirmWarning).toHaveBeenCalledExactlyOnceWith(
      expect.objectContaining({
        message: "Discard unsaved changes to notes.md?",
        cancelLabel: "Keep editing",
      }),
    );
    // The window was hidden before; it is brought back so that the question is not asked about
    // something out of sight.
    expect(app.window.isVisible()).toBe(true);
    expect(hasHappened(app)).toBe(false);
    expect(keptEdits()).toHaveLength(1);

    confirmWarning.mockResolvedValue(true);
    act(app);
    await expect.poll(() => hasHappened(app)).toBe(true);
    expect(confirmWarning).toHaveBeenCalledTimes(2);
    // Discarding also removes the copy on disk, otherwise the edits would come back with the next
    // start.
    expect(keptEdits()).toEqual([]);
  });

  test("are forgotten by a busy page before its window closes, but one that hangs can't keep it open", async () => {
    // The first round has a page that answers, the second one that never does.
    for (const hangs of [false, true]) {
      const { shell, window, bridge, editFile } = await runApp();
      const tell = vi.fn();
      bridge.ui.onEditsDiscarded(tell);
      shell.dialogs.confirmWarning.mockResolvedValue(true);
      await bridge.ui.keepText("record", "Piano tuner", 1);
      await editFile(null);
      window.close();
      await vi.waitFor(() => expect(tell).toHaveBeenCalled());
      // A second close while the page is still being waited for neither asks again nor shortens
      // the wait.
      window.close();
      await bridge.system.getVersion();
      expect(window.isDestroyed()).toBe(false);
      // The page reports that nothing is unsaved any more, which lets the window close within a
      // second. Without this report the host gives up waiting by itself; the test allows 15
      // seconds for that.
      if (!hangs) bridge.ui.setEditorDirty(false, null);
      await vi.waitFor(() => expect(window.isDestroyed()).toBe(true), { timeout: hangs ? 15_000 : 1000 });
      expect(shell.dialogs.confirmWarning).toHaveBeenCalledOnce();
    }
  });

  test("leave the private messages' upkeep running while a quit is called off", async () => {
    const { shell, bridge, editFile } = await runApp();
    await editFile("notes.md");
    // Set on the prototype to reach the loop that the application has already created. The first
    // quit is declined and must leave it running; the second is accepted and stops it.
    const stop = vi.spyOn(CommsRefreshLoop.prototype, "stop");
    shell.app.quit();
    await bridge.system.getVersion();
    expect(stop).not.toHaveBeenCalled();
    shell.dialogs.confirmWarning.mockResolvedValue(true);
    shell.app.quit();
    await expect.poll(() => shell.app.exit.mock.calls.length).toBe(1);
    expect(stop).toHaveBeenCalled();
  });

  test("are kept when the question can't be shown", async () => {
    const { shell, window, bridge, editFile } = await runApp();
    // A question that fails counts as a no, for closing as well as for quitting, because nobody
    // has agreed to lose the edits.
    shell.dialogs.confirmWarning.mockRejectedValue(new Error("no dialog program"));
    await editFile(null);
    window.close();
    shell.app.quit();
    await bridge.system.getVersion();
    expect(window.isDestroyed()).toBe(false);
  });

  test("are forgotten with the page, and can't be reported by another frame", async () => {
    const { shell, window, bridge, editFile } = await runApp();
    await editFile("notes.md");
    // The reset drops what the old page had reported. The next report comes from a page with a
    // foreign address and is ignored, so nothing is left to ask about and the close goes through
    // at once.
    window.events.pageReset.emit();
    shell.openPage({ url: "https://stranger.example/" }).bridge.ui.setEditorDirty(true, "x");
    await bridge.system.getVersion();
    window.close();
    expect(window.isDestroyed()).toBe(true);
  });
});

test("a signal asks only about edits that no host has kept, and waits for the answer for a moment", async () => {
  for (const areKept of [false, true]) {
    const { shell, bridge, editFile } = await runApp();
    const { confirmWarning } = shell.dialogs;
    // The question is never answered, so the exit shows that a signal waits only for a limited
    // time.
    confirmWarning.mockReturnValue(new Promise(() => {}));
    // Edits that are kept on disk can be restored, so a signal then asks nothing.
    if (areKept) await bridge.files.keepEdits("/notes.md", { text: "Draft", savedDigest: "" });
    await editFile("notes.md");
    shell.quitBySignal();
    await vi.waitFor(() => expect(shell.app.exit).toHaveBeenCalled(), { timeout: 15_000 });
    expect(confirmWarning).toHaveBeenCalledTimes(areKept ? 0 : 1);
  }
});

test("a signal asks about edits that the disk has refused", async () => {
  const { shell, bridge, editFile } = await runApp();
  shell.dialogs.confirmWarning.mockResolvedValue(false);
  // A file takes the place of the folder for kept edits, so the copy can't be written. `keepEdits`
  // still resolves, but the edits must not count as kept, and the signal has to ask.
  writeFileSync(getGuiDataPath("file-edits"), "in the way");
  await bridge.files.keepEdits("/notes.md", { text: "Draft", savedDigest: "" });
  await editFile("notes.md");
  shell.quitBySignal();
  await vi.waitFor(() => expect(shell.dialogs.confirmWarning).toHaveBeenCalled());
});

test("who closes the window or quits is asked once before a running agent is ended", async () => {
  // The turn says one word and then holds at "rest", which this test never releases, so the agent
  // stays at work throughout.
  const engine = installEngine({ turns: [{ steps: [{ say: "Half" }, { hold: "rest" }] }] });
  const app = await runApp();
  const { shell, window, bridge } = app;
  const { confirmWarning } = shell.dialogs;
  const hasEnded = () => shell.app.exit.mock.calls.length > 0;
  await bridge.settings.save(engine.settings());
  const { id } = await bridge.workspace.create("a", tempDir());
  await bridge.workspace.setActive(id);
  await bridge.oru.start();
  const activity = async () => (await bridge.session.listRuntimes()).map(({ activity }) => activity);

  await bridge.commands.prompt("go");
  await expect.poll(activity).toEqual(["working"]);
  // Closing and quitting right after each other share one question.
  window.close();
  shell.app.quit();
  await expect.poll(() => confirmWarning.mock.calls.length).toBe(1);
  expect(confirmWarning).toHaveBeenCalledWith(expect.objectContaining({ title: "Oru is still working" }));
  await bridge.system.getVersion();
  expect([window.isDestroyed(), hasEnded()]).toEqual([false, false]);
  // As long as the answer is no, the engine's process must not have received any signal.
  expect(engine.processes()[0]?.signals).toEqual([]);

  await app.editFile("notes.md");
  // Clears the recorded calls, so that the list below starts with this second attempt. Two reasons
  // now apply, and they are asked one after the other: first about the agent, then about the
  // edits.
  confirmWarning.mockClear().mockResolvedValue(true);
  window.close();
  await vi.waitFor(() => expect(hasEnded()).toBe(true));
  expect(confirmWarning.mock.calls.map(([{ title }]) => title)).toEqual([
    "Oru is still working",
    "Unsaved changes",
  ]);
});

test("the same question counts a council at work and a reply of Sefa's", async () => {
  const engine = installEngine({ turns: [{ steps: [{ say: "Half" }, { hold: "rest" }] }] });
  const { runs } = installConsultants({ claude: [{ hang: true }] });
  setEnv({ DEEPSEEK_API_KEY: "sk-of-the-user" });
  const { shell, window, bridge } = await runApp();
  const { confirmWarning } = shell.dialogs;
  await bridge.settings.save(engine.settings());
  const { id, path } = await bridge.workspace.create("a", tempDir());
  await bridge.workspace.setActive(id);
  await workspaceTrustStore.trust(path);

  const council = bridge.council.runConsultants({
    request: "Plan",
    members: ["claude"],
    timeoutSeconds: 600,
    consensusMode: "arbiter",
  });
  // Cancelling rejects this promise before the expectation below looks at it. The empty handler
  // keeps that from being reported as unhandled, while the promise itself still rejects.
  council.catch(() => {});
  await expect.poll(() => runs("claude").length).toBe(1);
  window.close();
  await expect.poll(() => confirmWarning.mock.calls.length).toBe(1);
  // The pattern allows no capital S in the rest of the message, so Sefa must not be named while no
  // reply is under way.
  expect(confirmWarning.mock.lastCall?.[0].message).toMatch(/^The council has not finished[^S]*$/);

  const reply = bridge.copilot.send({ text: "Where to?", surface: null });
  await expect.poll(async () => (await bridge.copilot.get()).busy).toBe(true);
  // With the council ended only the reply is left, so the next question must begin with Sefa.
  await bridge.council.cancel();
  await expect(council).rejects.toThrow();
  shell.app.quit();
  await expect.poll(() => confirmWarning.mock.calls.length).toBe(2);
  expect(confirmWarning.mock.lastCall?.[0].message).toMatch(/^Sefa has not finished/);
  expect([window.isDestroyed(), shell.app.exit.mock.calls.length]).toEqual([false, 0]);

  // Nothing is at work any more, so the window closes without a third question.
  await bridge.copilot.stop();
  await reply;
  window.close();
  await vi.waitFor(() => expect(shell.app.exit).toHaveBeenCalled());
  expect(confirmWarning).toHaveBeenCalledTimes(2);
});

test("it also names a commit, an installation and a program in the terminal, until they have ended", async () => {
  const engine = installEngine({ oneShots: [{ match: "install", hold: "installed" }] });
  const { shell, window, bridge } = await runApp();
  const { confirmWarning } = shell.dialogs;
  await bridge.settings.save(engine.settings());
  const repo = createRepo();
  // The hook creates "checking" to show that it has begun and then waits for "checked", which
  // keeps the commit running until the test writes that file.
  addHook(repo, "pre-commit", ": > checking; until [ -e checked ]; do sleep 0.05; done");
  const isThere = (file: string) => expect.poll(() => existsSync(join(repo, file))).toBe(true);
  writeFiles(repo, { "README.md": "# Changed\n" });
  const { id } = await bridge.workspace.create("a", repo);
  await bridge.workspace.setActive(id);

  // Closes the window, waits for exactly one more question than before and returns its message. It
  // can be used repeatedly because the default answer leaves the window open.
  async function question() {
    const { length } = confirmWarning.mock.calls;
    window.close();
    await expect.poll(() => confirmWarning.mock.calls.length).toBe(length + 1);
    return confirmWarning.mock.lastCall?.[0].message;
  }

  const commit = bridge.git.commit({ message: "Change it" });
  await isThere("checking");
  // The pattern allows exactly two full stops, so the message has two sentences and names no other
  // work.
  expect(await question()).toMatch(/^A commit, a push[^.]*\.[^.]*\.$/);
  writeFiles(repo, { checked: "" });
  await commit;

  const installation = bridge.packages.install("npm:review");
  // The installation is held until "installed" is released, so it is surely still running when the
  // question comes.
  await expect.poll(() => engine.oneShots().length).toBe(1);
  expect(await question()).toMatch(/^A package is still being installed/);
  engine.release("installed");
  await installation;

  // Fixes the shell, so that the lines typed below are read the same way on each machine.
  setEnv({ SHELL: "/bin/sh" });
  await bridge.terminal.start(id);
  // As `sudo` does, it may write whenever it likes.
  const program = `trap "" TTIN TTOU; : > begun; until [ -e over ]; do sleep 0.05; done`;
  // "left" is created only after the program has ended, so that file shows that the terminal is
  // back at its prompt.
  await bridge.terminal.input(id, `sh -c '${program}'; touch left\n`);
  await isThere("begun");
  expect(await question()).toBe("A program is still running in the terminal. Quitting ends it.");
  writeFiles(repo, { over: "" });
  await isThere("left");
  // Another shell at its prompt is no program.
  await bridge.terminal.input(id, "sh\n: > inner\n");
  await isThere("inner");

  const { length } = confirmWarning.mock.calls;
  // A shell inside the shell is waiting for input, and that alone must not bring up a question:
  // the number of questions stays as it was.
  window.close();
  await vi.waitFor(() => expect(shell.app.exit).toHaveBeenCalled());
  expect(confirmWarning).toHaveBeenCalledTimes(length);
});

// A person who quits or closes the window is asked once about the reply under way. A signal ends
// the reply without a question, and a second signal changes nothing about that.
test.each([
  ["the tray's or the menu's Quit", 1, ({ shell }) => shell.app.quit()],
  ["closing the window", 1, ({ window }) => window.close()],
  ["a signal", 0, ({ shell }) => shell.quitBySignal()],
  ["a signal and another", 0, ({ shell }) => [shell.quitBySignal(), shell.quitBySignal()]],
] as [string, number, (app: Awaited<ReturnType<typeof runApp>>) => unknown][])(
  "%s ends what works for the host itself with %i questions",
  async (_name, questions, quit) => {
    const engine = installEngine({ turns: [{ steps: [{ say: "Half" }, { hold: "rest" }] }] });
    setEnv({ DEEPSEEK_API_KEY: "sk-of-the-user" });
    const app = await runApp();
    const { shell, bridge } = app;
    await bridge.settings.save(engine.settings());
    const { id } = await bridge.workspace.create("a", tempDir());
    await bridge.workspace.setActive(id);
    // The reply is cut off by the quit, so a rejection is expected and swallowed here.
    void bridge.copilot.send({ text: "Where to?", surface: null }).catch(() => {});
    await expect.poll(async () => (await bridge.copilot.get()).busy).toBe(true);

    shell.dialogs.confirmWarning.mockResolvedValue(true);
    quit(app);
    await vi.waitFor(() => expect(shell.app.exit).toHaveBeenCalled());
    expect(shell.dialogs.confirmWarning).toHaveBeenCalledTimes(questions);
  },
);

test("a quit stops the workspaces once, and writes the log even when that failed", async () => {
  const { shell } = await runApp();
  // Makes the stopping fail, so that the test shows the later steps of the quit running all the
  // same.
  const stopAll = vi.spyOn(WorkspaceManager.prototype, "stopAll").mockRejectedValue(new Error("stuck"));
  shell.app.quit();
  shell.app.quit();
  // A second launch during the quit must not open a new window, and the second `quit` must not
  // stop the workspaces again.
  shell.events.secondInstance.emit();
  expect(shell.app.exit).not.toHaveBeenCalled();

  await vi.waitFor(() => expect(shell.app.exit).toHaveBeenCalledWith(0));
  expect(stopAll).toHaveBeenCalledOnce();
  expect(shell.createdWindows).toHaveLength(1);
  expect(shell.shortcuts.unregisterAll).toHaveBeenCalled();
  // The log is read from disk after the exit, which shows that the failure was written out before
  // the process would have ended.
  expect(readFileSync(appLog.logPath(), "utf8")).toContain("Failed to stop workspaces on quit");
});
