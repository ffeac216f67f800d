/*
 * Exercises worktree tabs from end to end: a real host and real git repositories, with the engine
 * and GitHub replaced by test helpers. Each test calls setUp for its own home, host and source
 * repository, then creates or closes tabs through the workspace bridge and checks the result both
 * in the returned records and on disk. A result with managed true means a checkout made for that
 * tab, while managed false means an existing one was taken over. Closing depends on that
 * difference, and on whether the checkout holds work that would be lost.
 */
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { installEngine } from "@test/support/engine";
import { commitFiles, createRepo, fakeGitHub, git, writeFiles } from "@test/support/git";
import { startHost } from "@test/support/host";
import { freshHome, tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";

async function setUp() {
  const { dataDir } = freshHome();
  const engine = installEngine();
  const { bridge, workspaceManager } = await startHost();
  // The accents, space and punctuation are there to be normalised: the first test expects
  // "unicode-repo" as the folder name.
  const repo = createRepo("Ünïcode Repo!");
  await bridge.workspace.create("App", repo);
  const managed = join(dataDir, "worktrees");
  return {
    engine,
    workspaceManager,
    workspace: bridge.workspace,
    repo,
    managed,
    // No engine is started, so these tests deal with checkouts alone. With no source given, the
    // tab branches from "App".
    tabFor: (taskPrompt: string, name?: string) =>
      bridge.workspace.createTab({ taskPrompt, name, startOru: false }),
    // Runs git directly, so the host did not make this checkout. By default it lies under the
    // managed folder, where "feature/login" becomes a nested path; pass another path to put it
    // outside.
    checkOut(branch: string, path = join(managed, branch)) {
      git(repo, "worktree", "add", "-b", branch, path);
      return path;
    },
  };
}

test("a tab is a checkout of the source's commit on a branch of its own, without the source's changes", async () => {
  const { engine, workspace, repo, managed } = await setUp();
  writeFiles(repo, { "draft.txt": "not committed" });
  const tab = await workspace.createTab({ startOru: false });
  // The folder name carries the whole tab id, while the branch drops the id's first three
  // characters.
  expect(tab).toMatchObject({
    name: "App · tab",
    kind: "worktree",
    path: join(managed, "unicode-repo", `unicode-repo-${tab.id}`),
    branch: `oru/app-tab-${tab.id.slice(3)}`,
    repoRoot: repo,
    baseRef: git(repo, "rev-parse", "HEAD"),
    sourceWasDirty: true,
    managed: true,
  });
  expect(git(tab.path, "branch", "--show-current")).toBe(tab.branch);
  expect(existsSync(join(tab.path, "draft.txt"))).toBe(false);
  expect((await workspace.getActive())?.name).toBe("App");
  await expect(workspace.changePath(tab.id, repo)).rejects.toThrow(
    "Managed worktree tabs cannot change folder",
  );

  // This commit moves the tab's HEAD away from the source repository's, so the baseRef below
  // proves that a nested tab starts from the tab, although repoRoot remains the main repository.
  commitFiles(tab.path, { "more.txt": "more" });
  const nested = await workspace.createTab({ sourceWorkspaceId: tab.id, name: " Next ", startOru: false });
  expect(nested).toMatchObject({ name: "Next", repoRoot: repo, baseRef: git(tab.path, "rev-parse", "HEAD") });
  expect(engine.processes()).toEqual([]);
});

test("a tab's engine forks the given session in the background; a foreign file makes no tab", async () => {
  const { engine, workspace, workspaceManager, repo, managed } = await setUp();
  await expect(workspace.createTab({ forkSessionPath: join(repo, "README.md") })).rejects.toThrow(
    "forkSessionPath must point to an existing Oru session file",
  );
  // The refusal must leave nothing behind, not even the folder for checkouts.
  expect(existsSync(managed)).toBe(false);

  const forkSessionPath = engine.pastSession({ cwd: repo, kind: "quon", messages: ["Earlier words"] });
  const tab = await workspace.createTab({ forkSessionPath });
  // The page switches to the tab and asks for its engine while the first start is still being prepared.
  await workspace.startOru(tab.id);
  const runtime = workspaceManager.tabs.activeIn(tab.id)?.snapshot();
  expect(readFileSync(runtime!.sessionPath!, "utf8")).toContain("Earlier words");
  // An array must also match in length, so both start requests must end in one engine, running in
  // the tab's folder and not where the session was recorded.
  expect(engine.processes()).toMatchObject([{ kind: "quon", cwd: tab.path }]);
});

test("a source that git can't branch from adds no tab", async () => {
  const { workspace } = await setUp();
  for (const [path, message] of [
    [tempDir(), "not a git repository"],
    [createRepo("unborn", {}), "git worktree add"],
    ["/no/such/folder", "Source folder does not exist: /no/such/folder"],
  ] as const) {
    // Adding the source succeeds even for a folder that doesn't exist; the failure comes only when
    // a tab is branched from it.
    const { id } = await workspace.create("Source", path);
    await expect(workspace.createTab({ sourceWorkspaceId: id })).rejects.toThrow(message);
  }
  expect((await workspace.list()).every(({ kind }) => kind === "folder")).toBe(true);
});

test("closing a tab removes a clean checkout, keeps one with work, and keeps every branch", async () => {
  const { workspace, repo, tabFor } = await setUp();
  const [clean, dirty, gone] = [await tabFor("one"), await tabFor("two"), await tabFor("three")];
  writeFiles(dirty.path, { "work.txt": "work" });
  // Removes the checkout behind the host's back; closing its tab must still succeed and report it
  // as removed.
  git(repo, "worktree", "remove", gone.path);
  expect(await workspace.remove(clean.id)).toEqual({ worktreeRemoved: true });
  expect(await workspace.remove(gone.id)).toEqual({ worktreeRemoved: true });
  expect(await workspace.remove(dirty.id)).toEqual({ preservedWorktreePaths: [dirty.path] });
  expect([existsSync(clean.path), existsSync(join(dirty.path, "work.txt"))]).toEqual([false, true]);
  expect(git(repo, "branch", "--list", "oru/*").split("\n")).toHaveLength(3);
});

test("a task launched again gets its tab back, or the checkout its closed tab left", async () => {
  const { workspace, tabFor } = await setUp();
  const tab = await tabFor("Fix the title\nin the header", "Fix the title");
  // Case and whitespace don't count, and the line break in the first prompt equals a space.
  expect((await tabFor("  fix THE title in   the header")).id).toBe(tab.id);

  writeFiles(tab.path, { "work.txt": "work" });
  await workspace.remove(tab.id);
  // Only the first line agrees with the earlier task, and it equals the closed tab's name.
  const adopted = await tabFor("Fix the title\nonce more");
  expect(adopted).toMatchObject({ id: tab.id, path: tab.path, branch: tab.branch, managed: false });
  // Deletes the untracked work.txt, so the checkout is clean again. It still stays on closing,
  // because an adopted checkout is not managed.
  git(tab.path, "clean", "--force");
  expect(await workspace.remove(adopted.id)).toEqual({});
  expect(existsSync(tab.path)).toBe(true);
});

// The pairs are near misses: one task begins with the other, two share no Latin letters, two share
// only "API", and two have the same first line and therefore the same tab name.
test.each([
  ["Fix the title and the footer", "Fix the title"],
  ["修复登录", "删除旧文档"],
  ["修复 API 登录", "删除 API 文档"],
  ["Fix this bug:\n\nThe login button does nothing", "Fix this bug:\n\nThe export has no headings"],
])("the checkout of the task %j is not handed to the task %j", async (first, second) => {
  const { tabFor } = await setUp();
  const launch = (task: string) => tabFor(task, task.split("\n", 1)[0]);
  const tab = await launch(first);
  expect((await launch(second)).path).not.toBe(tab.path);
  expect((await launch(first)).id).toBe(tab.id);
});

test("new files keep a closed tab's checkout, also when the user's git hides them", async () => {
  const { workspace, repo, tabFor } = await setUp();
  // Worktrees share the repository's config, so a plain git status in the tab would not list
  // guide.md.
  git(repo, "config", "status.showUntrackedFiles", "no");
  const tab = await tabFor("Write the guide");
  writeFiles(tab.path, { "guide.md": "work" });
  expect(await workspace.remove(tab.id)).toEqual({ preservedWorktreePaths: [tab.path] });
});

test("closing keeps a checkout whose work git doesn't report, but not for what tools make again", async () => {
  const { workspace, repo, tabFor } = await setUp();
  // Committed before any tab exists, so that every checkout below starts with these ignore rules.
  commitFiles(repo, {
    ".gitignore": "node_modules/\ndist/\nvendor/\n*.egg-info\n*.pyc\n.env\nlocal/\n",
    "app.txt": "app\n",
  });
  const work: Record<string, (path: string) => void> = {
    secrets: (path) => writeFiles(path, { ".env": "KEY=1" }),
    "secrets of the build": (path) => writeFiles(path, { "build/.env": "KEY=1" }),
    database: (path) => writeFiles(path, { "pkg/local/data.db": "rows" }),
    settings: (path) => {
      // With this flag git stops reporting changes to the tracked app.txt.
      git(path, "update-index", "--skip-worktree", "app.txt");
      writeFiles(path, { "app.txt": "my own" });
    },
    commits: (path) => {
      // The commit that follows belongs to no branch, so removing the checkout would leave nothing
      // pointing to it.
      git(path, "switch", "--detach");
      commitFiles(path, { "idea.txt": "idea" });
    },
    rebase: (path) => {
      commitFiles(path, { "step.txt": "step" });
      git(path, "-c", "sequence.editor=sed -i 1ibreak", "rebase", "--interactive", "HEAD~1");
    },
  };
  for (const [name, make] of Object.entries(work)) {
    const tab = await tabFor(name);
    make(tab.path);
    // Guards the premise: if git did report the work, the case would prove nothing.
    expect(git(tab.path, "status", "--porcelain"), name).toBe("");
    expect(await workspace.remove(tab.id), name).toEqual({ preservedWorktreePaths: [tab.path] });
    expect(existsSync(tab.path), name).toBe(true);
  }

  const remade = await tabFor("remade");
  // An .env inside node_modules doesn't count as work, though build/.env above does.
  writeFiles(remade.path, { "web/node_modules/a/.env": "a", "lib/__pycache__/b.pyc": "b", "dist/c.js": "c" });
  writeFiles(remade.path, {
    ".husky/_/.gitignore": "*",
    ".husky/_/pre-commit": "",
    "vendor/d.php": "d",
    "e.egg-info/f": "f",
  });
  // Detached, but without a new commit, so the branch still holds everything. Likewise, the flag
  // below hides no change, as app.txt is untouched.
  git(remade.path, "switch", "--detach");
  git(remade.path, "update-index", "--assume-unchanged", "app.txt");
  expect(await workspace.remove(remade.id)).toEqual({ worktreeRemoved: true });
});

test("a branch named in a task is reused only when it is unambiguous and not the user's own checkout", async () => {
  const { tabFor, checkOut } = await setUp();
  const login = checkOut("feature/login");
  checkOut("feature/logout");
  checkOut("feature/mine", tempDir());
  // The branch is found despite the different case, and the tab is named after its last segment.
  expect(await tabFor("Go on with Feature/Login")).toMatchObject({
    path: login,
    name: "login",
    managed: false,
  });
  // Two branches fit, so neither is taken and the task gets a fresh checkout.
  expect(await tabFor("Compare feature/login and feature/logout")).toMatchObject({ managed: true });
  expect(await tabFor("Go on with feature/mine")).toMatchObject({ managed: true });
});

test("a task about a pull request needs its branch in a managed checkout", async () => {
  const { repo, tabFor, checkOut } = await setUp();
  const github = fakeGitHub();
  const path = checkOut("review-me");
  expect(await tabFor(`Review ${github.openPullRequest("acme/app", "review-me")}`)).toMatchObject({ path });

  // Now the branch is checked out only in the source repository itself. Unlike a plain branch
  // name, a pull request then fails instead of getting a fresh checkout.
  git(repo, "switch", "--create", "in-my-clone");
  await expect(tabFor(`Review ${github.openPullRequest("acme/app", "in-my-clone")}`)).rejects.toThrow(
    "The task references a GitHub pull request that is not checked out in a local worktree",
  );
});

test("a pull request of another repository is only mentioned in a task", async () => {
  const { repo, tabFor, checkOut } = await setUp();
  const github = fakeGitHub();
  const path = checkOut("review-me");
  // Has the same branch name as the local checkout, so only the repository can tell the two pull
  // requests apart.
  const other = github.openPullRequest("acme/library", "review-me");
  // The remote differs from "acme/app" in host alias, owner and case, and the pull request must
  // still count as this repository's.
  git(repo, "remote", "add", "origin", "git@work-github:me/App.git");
  expect(await tabFor(`Do it as in ${other}`)).toMatchObject({ managed: true });
  const ours = github.openPullRequest("acme/app", "review-me");
  expect(await tabFor(`Do it as in ${other}, for ${ours}`)).toMatchObject({ path });
});
