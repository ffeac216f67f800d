// @vitest-environment happy-dom

import {
  changesInTheWay,
  commitButtons,
  gitPublishAction,
  pullRequestBlocker,
} from "@renderer/git/conveyor/conveyor-rules";
import { GitConveyorActions } from "@renderer/git/conveyor/git-conveyor-actions";
import { parseDiff } from "@renderer/git/diff/diff-model";
import { useAppStore } from "@renderer/store/app-store";
import { useLinkedRepos } from "@renderer/store/workspaces/panel-root";
import {
  type CommitMessageSuggestion,
  type GitConveyorStatus,
  NOT_A_REPOSITORY_STATUS,
} from "@shared/git/types";
import type { LinkedRepoStatus } from "@shared/workspaces/linked-task";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { renderWithTexts } from "@test/support/render";
import { act, cleanup, fireEvent, screen } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";

const READY: GitConveyorStatus = {
  ...NOT_A_REPOSITORY_STATUS,
  branch: "fix",
  head: "0123456789",
  hasUpstream: true,
  baseBranch: "main",
  aheadOfBase: 1,
  pullRequestRepo: "acme/app",
};
const FILES = {
  "a.ts": { index: " ", worktree: "M", isStaged: false },
  "new.ts": { index: "?", worktree: "?", isStaged: false },
};

/** The test's document measures nothing, and the list of new files draws only what is in sight. */
document.defaultView!.ResizeObserver = class extends ResizeObserver {
  readonly #report: ResizeObserverCallback;

  constructor(report: ResizeObserverCallback) {
    super(report);
    this.#report = report;
  }

  override observe(target: Element) {
    const entry = { target, contentRect: { width: 100, height: 100 } } as unknown as ResizeObserverEntry;
    queueMicrotask(() => act(() => this.#report([entry], this)));
  }
};

afterEach(() => {
  cleanup();
  localStorage.clear();
  vi.useRealTimers();
});

test.each([
  [{}, ["a.ts"], "commitPush", true],
  [{}, ["new.ts"], null, true],
  [{ hasUpstream: false }, ["new.ts"], "push", false],
  [{ ahead: 1, dirtyTrackedFiles: 1 }, ["new.ts"], "pushBlocked", false],
  [{ hasUpstream: false, head: "" }, ["new.ts"], null, true],
])("with %j and %j the next step is %s", (change, paths, action, commitPush) => {
  const next = gitPublishAction(FILES, { ...READY, ...change }, { paths });
  expect([next, commitButtons(next, 1)]).toEqual([action, { commit: true, commitPush }]);
});

test("changes that this view hides are named when they hold up the next step, and only then", () => {
  const files = { ...FILES, "lib/l.ts": { index: "M", worktree: " ", isStaged: true } };
  const named = (change: Partial<GitConveyorStatus>, paths: string[]) =>
    changesInTheWay(files, { ...READY, dirtyTrackedFiles: 2, ...change }, { paths });
  expect(named({ ahead: 1 }, ["new.ts"])).toMatch(/Push and pull request wait.*:\na\.ts\nlib\/l\.ts$/);
  expect(named({}, [])).toContain("lib/l.ts");
  expect(named({ ahead: 1 }, ["a.ts"])).toBeNull();
  for (const change of [{ branch: "main" }, { pullRequestRepo: null }, { aheadOfBase: 0 }])
    expect(named(change, [])).toBeNull();
  expect(named({ openPullRequest: { number: 1, url: "" } }, [])).toBeNull();
});

test("the first thing that stands in a pull request's way is named", () => {
  const obstacles: [Partial<GitConveyorStatus>, string][] = [
    [{ baseBranch: null }, "no base branch"],
    [{ pullRequestRepo: null }, "need a GitHub remote"],
    [{ ahead: 1 }, "Push the branch"],
    [{ aheadOfBase: 0 }, "nothing to merge"],
    [{ dirtyTrackedFiles: 1 }, "Commit changes"],
    [{ baseBranch: "fix" }, "on the base branch fix"],
    [{ branch: null }, "A named branch"],
  ];
  const status = { ...READY, aheadOfBase: null };
  expect(pullRequestBlocker(status)).toBeNull();
  for (const [change, text] of obstacles)
    expect(pullRequestBlocker(Object.assign(status, change))).toContain(text);
});

const focusOn = (workPath: string) =>
  useLinkedRepos.setState({ task: [{ focused: true, workPath } as LinkedRepoStatus] });
const click = (name: string) =>
  act(async () => void fireEvent.click(screen.getAllByRole("button", { name }).at(-1)!));
const field = () => screen.getByLabelText<HTMLTextAreaElement>("Commit message");
const type = (value: string) => fireEvent.change(field(), { target: { value } });

/** A call that answers when the test says so. */
function heldCall<Reply>() {
  const waiting: ((reply: Reply) => void)[] = [];
  const call = vi.fn(() => new Promise<Reply>((resolve) => waiting.push(resolve)));
  return Object.assign(call, { answer: (reply: Reply) => act(async () => waiting.shift()?.(reply)) });
}

/** The change of one line. `start`: the text that the file began with, as git names it. */
const patchOf = (path: string, start: string, line: string) =>
  `diff --git a/${path} b/${path}\nindex ${start}..f00 100644\n--- a/${path}\n+++ b/${path}\n@@ -1 +1 @@\n-x\n+${line}\n`;

async function showBar(status = READY, diff = "") {
  const shownFiles = parseDiff(diff);
  const files = diff ? Object.fromEntries(shownFiles.map(({ label }) => [label, FILES["a.ts"]])) : FILES;
  const git = {
    status: vi.fn(async () => status),
    generateCommitMessage: heldCall<CommitMessageSuggestion>(),
    commit: heldCall<GitConveyorStatus>(),
    push: vi.fn(),
    createPullRequest: vi.fn(async () => ({ url: null })),
  };
  const listen = () => () => {};
  vi.stubGlobal("oruDesktop", {
    git,
    files: { getGitStatus: async () => files },
    onEvent: listen,
    onFileChange: listen,
  });
  useAppStore.setState({ activeWorkspace: { id: "task", kind: "repoSet" } as WorkspaceRecord });
  focusOn("/api");
  const bar = (
    <GitConveyorActions
      checkout={{ workspaceId: "task", root: "/api" }}
      selection={{ files: 2, paths: Object.keys(files) }}
      shownFiles={shownFiles}
      listedFiles={files}
      showsIndex={false}
      besideChat={false}
      shortcutActive
      watchDisk
      onChanged={() => {}}
    >
      {null}
    </GitConveyorActions>
  );
  await act(async () => void renderWithTexts(bar));
  return git;
}

test("a suggestion replaces what was typed before the click, but not what was typed after it or for other files", async () => {
  const { generateCommitMessage: generate } = await showBar();
  await click("Commit");
  type("before");
  await click("Suggest message");
  await generate.answer({ message: "first", error: null });
  expect(field().value).toBe("first");

  await click("Suggest message");
  expect(generate).toHaveBeenLastCalledWith({ force: true, paths: ["a.ts", "new.ts"] });
  type("after");
  await generate.answer({ message: "second", error: null });
  expect(field().value).toBe("after");

  await click("Suggest message");
  fireEvent.click(screen.getByLabelText("new.ts"));
  await generate.answer({ message: "third", error: null });
  expect(field().value).toBe("after");
  await click("Cancel");
  await click("Commit");
  const newFile = screen.getByLabelText<HTMLInputElement>("new.ts");
  expect([field().value, newFile.checked]).toEqual(["after", true]);
  fireEvent.click(newFile);

  await click("Suggest message");
  await generate.answer({ message: null, error: "timed-out" });
  expect([field().value, screen.getByRole("alert").textContent]).toEqual([
    "after",
    expect.stringContaining("timed out"),
  ]);
});

test.each([
  ["another workspace", () => useAppStore.setState({ activeWorkspace: { id: "other" } as WorkspaceRecord })],
  ["another repository of the task", () => focusOn("/web")],
])("going to %s during the commit pushes nothing there", async (_, leave) => {
  const git = await showBar();
  await click("Commit + Push");
  type("Mend it");
  await click("Commit + Push");
  leave();
  await git.commit.answer(READY);
  expect(screen.getByRole("alert").textContent).toMatch(
    /01234567 was saved locally.*active workspace changed/,
  );
  expect(useAppStore.getState().confirmRequest).toBeNull();
  expect(git.push).not.toHaveBeenCalled();
});

test("the question about the push neither follows someone who types on in another workspace nor holds git up there", async () => {
  const git = await showBar();
  await click("Commit + Push");
  type("Mend it");
  await click("Commit + Push");
  vi.useFakeTimers();
  fireEvent.keyDown(document.body.appendChild(document.createElement("textarea")), { key: "a" });
  await git.commit.answer(READY);
  expect(useAppStore.getState().confirmRequest).toBeNull();
  useAppStore.setState({ activeWorkspace: { id: "other" } as WorkspaceRecord });
  await act(() => vi.advanceTimersByTimeAsync(200));
  expect(screen.getByRole("alert").textContent).toContain("active workspace changed");
  expect(useAppStore.getState().confirmRequest).toBeNull();
});

test("what was confirmed or written for one branch is meant for no other that the agent has switched to", async () => {
  const git = await showBar();
  await click("PR");
  git.status.mockResolvedValue({ ...READY, branch: "other" });
  await click("Create PR");
  expect(git.createPullRequest).toHaveBeenCalledWith(expect.objectContaining({ branch: "fix" }));

  await click("Commit + Push");
  type("Mend it");
  await click("Commit + Push");
  await git.commit.answer(READY);
  await act(async () => useAppStore.getState().resolveConfirm(true));
  expect(git.push).toHaveBeenCalledWith("fix");
});

test("a pull request that was begun keeps what was written, and its title follows further commits until it is", async () => {
  const fields = () =>
    ["Title", "Description"].map((label) => screen.getByLabelText<HTMLInputElement>(label).value);
  await showBar({ ...READY, lastCommitMessage: "First" });
  await click("PR");
  fireEvent.change(screen.getByLabelText("Description"), { target: { value: "Why" } });
  cleanup();
  await showBar({ ...READY, lastCommitMessage: "Second" });
  await click("PR");
  expect(fields()).toEqual(["Second", "Why"]);
  fireEvent.change(screen.getByLabelText("Title"), { target: { value: "Mine" } });
  cleanup();
  await showBar({ ...READY, lastCommitMessage: "Third" });
  await click("PR");
  expect(fields()).toEqual(["Mine", "Why"]);
});

test("the title of a pull request is typed anew until the user has typed it", async () => {
  const isTypedAnew = async (lastCommitMessage: string) => {
    cleanup();
    const git = await showBar({ ...READY, lastCommitMessage });
    git.createPullRequest.mockRejectedValue(new Error("HTTP 502"));
    await click("PR");
    await new Promise((resolve) => setTimeout(resolve));
    const { value, selectionStart, selectionEnd } = screen.getByLabelText<HTMLInputElement>("Title");
    expect(value).toBe(lastCommitMessage);
    return selectionStart === 0 && selectionEnd === value.length;
  };
  expect(await isTypedAnew("wip")).toBe(true);
  fireEvent.change(screen.getByLabelText("Description"), { target: { value: "Why" } });
  expect(await isTypedAnew("wip")).toBe(true);
  await click("Create PR");
  expect(await isTypedAnew("wip")).toBe(true);
  fireEvent.change(screen.getByLabelText("Title"), { target: { value: "Mine" } });
  expect(await isTypedAnew("Mine")).toBe(false);
});

test("a message that was typed outlives the dialog and a refused commit, but not a suggestion or the commit", async () => {
  const { generateCommitMessage: generate, commit } = await showBar();
  const reopened = async () => {
    await click("Cancel");
    await click("Commit");
    return field().value;
  };
  await click("Commit");
  type("Mend it");
  expect(await reopened()).toBe("Mend it");
  await click("Suggest message");
  await generate.answer({ message: null, error: "timed-out" });
  expect(await reopened()).toBe("Mend it");
  await click("Suggest message");
  await click("Cancel");
  await generate.answer({ message: "fix: too late", error: null });
  await click("Commit");
  expect(await reopened()).toBe("Mend it");
  await click("Suggest message");
  await generate.answer({ message: "fix: it", error: null });
  expect(await reopened()).toBe("fix: it");
  fireEvent.click(screen.getByLabelText("new.ts"));
  expect(await reopened()).toBe("fix: it");

  type("Mend it again");
  commit.mockRejectedValueOnce(new Error("too short"));
  await click("Commit");
  await click("Commit");
  expect(field().value).toBe("Mend it again");
  await click("Commit");
  await commit.answer(READY);
  await click("Commit");
  expect(field().value).toBe("");
});

test("a suggestion that was put off is not for the changes after somebody else's commit", async () => {
  vi.useFakeTimers();
  const git = await showBar();
  await click("Commit");
  await click("Suggest message");
  await git.generateCommitMessage.answer({ message: "fix: it", error: null });
  fireEvent.click(screen.getByLabelText("new.ts"));
  await click("Cancel");
  git.status.mockResolvedValue({ ...READY, head: "9876543210" });
  await act(() => vi.advanceTimersByTimeAsync(5000));
  await click("Commit");
  expect(field().value).toBe("");
});

test.each([
  ["is written on", patchOf("a.ts", "1", "two"), "Mend it"],
  ["got something by a pull", patchOf("a.ts", "2", "one"), "Mend it"],
  ["was committed by an agent, and another one changed", patchOf("b.ts", "1", "one"), ""],
  ["was committed by an agent, and changed again", patchOf("a.ts", "2", "two"), ""],
])("a message is for the changes that it was typed for: the file %s", async (_, diff, message) => {
  await showBar(READY, patchOf("a.ts", "1", "one"));
  await click("Commit");
  type("Mend it");
  cleanup();
  await showBar({ ...READY, head: "9876543210" }, diff);
  await click("Commit");
  expect(field().value).toBe(message);
});

test("a message that is typed while the hook of another commit runs outlives that one", async () => {
  const { commit } = await showBar();
  await click("Commit");
  type("Mend it");
  await click("Commit");
  cleanup();
  await showBar();
  await click("Commit");
  type("Test it");
  await click("Cancel");
  await commit.answer(READY);
  await click("Commit");
  expect(field().value).toBe("Test it");
});

test("a refusal reaches the view that was closed and opened again while the hook ran", async () => {
  const { commit } = await showBar();
  let refuse = (_: Error) => {};
  const hook = new Promise<GitConveyorStatus>((_, reject) => {
    refuse = reject;
  });
  commit.mockReturnValueOnce(hook);
  await click("Commit");
  type("Mend it");
  await click("Commit");
  cleanup();
  await showBar();
  await act(async () => refuse(new Error("too short")));
  expect(screen.getByRole("alert").textContent).toContain("too short");
  await click("Dismiss");
});

test("a failure stays until it is dismissed, and comes back only with another text", async () => {
  vi.useFakeTimers();
  const git = await showBar();
  const after = async (ms: number) => {
    await act(() => vi.advanceTimersByTimeAsync(ms));
    return screen.queryByRole("alert")?.textContent.trim();
  };
  git.status.mockRejectedValue(new Error("index is locked"));
  expect([await after(5000), await after(60_000)]).toEqual(["index is locked", "index is locked"]);
  await click("Dismiss");
  expect(await after(10_000)).toBeUndefined();
  git.status.mockRejectedValue(new Error("disk is full"));
  expect(await after(5000)).toBe("disk is full");
});

test("a commit that is refused while another one runs keeps the new files that were ticked for it", async () => {
  const newFile = () => screen.getByLabelText<HTMLInputElement>("new.ts");
  const { commit } = await showBar();
  await click("Commit");
  type("First");
  await click("Commit");
  cleanup();
  await showBar();
  await click("Commit");
  type("Second");
  fireEvent.click(newFile());
  await click("Commit");
  expect(screen.getByRole("alert").textContent).toContain("Another Git operation");
  await commit.answer(READY);
  await click("Commit");
  expect([field().value, newFile().checked]).toEqual(["Second", true]);
});
