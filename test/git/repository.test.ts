/*
 * Runs the main process's git modules against real repositories built in temporary folders, and
 * compares their answers with known states or with git's own output. Tests build a state with the
 * synchronous helpers `git`, `writeFiles` and `commitFiles` before they call the asynchronous
 * function under test, so that the state is complete when it looks. No repository is shared
 * between tests. The two watcher tests at the end differ: they wait for reports that arrive in
 * their own time, and must clear the mock before each change.
 */
import { execFileSync } from "node:child_process";
import { existsSync, readFileSync, rmSync, symlinkSync, utimesSync } from "node:fs";
import { join } from "node:path";
import { getGitConveyorStatus } from "@main/git/conveyor-status";
import { watchGitHead } from "@main/git/git-head-watcher";
import { activeGitOperation, inspectGitRepository } from "@main/git/git-repository";
import {
  createGitWorktree,
  deleteMergedBranch,
  listGitWorktrees,
  removeGitWorktree,
  worktreeBranchName,
  worktreeTargetPath,
} from "@main/git/git-worktree";
import { readPullRequestBody } from "@main/git/github-cli";
import { listChangedPaths } from "@main/git/porcelain";
import { isMissingRepositoryError, runGit } from "@main/git/run-git";
import { readWorkingDiff } from "@main/git/workspace-diff";
import { readGitStatus } from "@main/git/workspace-status";
import { addHook, commitFiles, createRepo, git, writeFiles } from "@test/support/git";
import { tempDir } from "@test/support/sandbox";
import { setEnv } from "@test/support/stand-ins";
import { expect, onTestFinished, test, vi } from "vitest";

/**
 * Turns a rejection into an ordinary value, so that Promise.all can gather several failures
 * instead of stopping at the first.
 */
const failureOf = (call: Promise<unknown>) => call.catch((error) => error);

test("a plain folder and a bare repository are missing repositories in any language; a missing folder is not", async () => {
  // Git can translate its messages by this variable, so recognising a missing repository must not
  // hang on English words.
  setEnv({ LANGUAGE: "zh_CN" });
  const bare = tempDir();
  git(bare, "init", "--bare");
  const failures = await Promise.all(
    [tempDir(), bare, join(bare, "gone")].map(inspectGitRepository).map(failureOf),
  );
  expect(failures.map(isMissingRepositoryError)).toEqual([true, true, false]);
  expect(failures[2]).toHaveProperty("message", `Folder does not exist: ${join(bare, "gone")}`);
});

test("a checkout whose repository was moved is not called a clean folder", async () => {
  const checkout = tempDir();
  // A .git file is how a linked worktree points to its repository. Git's complaint starts with the
  // same words as for a plain folder, but here there is work that an empty answer would hide.
  writeFiles(checkout, { ".git": "gitdir: /gone/.git/worktrees/task\n", "work.txt": "work" });
  const complaint = "not a git repository: /gone/.git/worktrees/task";
  await expect(getGitConveyorStatus(checkout)).rejects.toThrow(complaint);
  await expect(readWorkingDiff(checkout)).rejects.toThrow(complaint);
});

test("a program that is not installed is named, in plain words", async () => {
  const repo = createRepo();
  // The real git has to be located while the old PATH is still in force.
  const gitPath = execFileSync("sh", ["-c", "command -v git"], { encoding: "utf8" }).trim();
  const bin = tempDir("bin");
  setEnv({ PATH: bin });
  await expect(getGitConveyorStatus(repo)).rejects.toThrow(/^Git is not installed$/);
  // Now git can be found again while gh can't, so the error has to name the program that is really
  // absent.
  symlinkSync(gitPath, join(bin, "git"));
  await expect(readPullRequestBody(repo, "")).rejects.toThrow(/^GitHub CLI \(gh\) is not installed$/);
});

test("a failure keeps git's exit code and words", async () => {
  await expect(runGit(["switch", "nowhere"], createRepo())).rejects.toMatchObject({
    name: "GitCommandError",
    exitCode: 128,
    message: "git switch nowhere failed: fatal: invalid reference: nowhere",
  });
});

test("inspection knows an unborn branch, a detached HEAD and a subfolder reached through a link", async () => {
  const repo = createRepo("repo", {});
  // Without files there is no commit: HEAD names main but resolves to nothing, hence an empty head
  // beside a known branch.
  expect(await inspectGitRepository(repo)).toEqual({ repoRoot: repo, head: "", branch: "main", status: "" });

  commitFiles(repo, { "pkg/app/a.txt": "a" });
  git(repo, "switch", "--detach");
  const link = join(tempDir(), "link");
  symlinkSync(join(repo, "pkg/app"), link);
  const head = git(repo, "rev-parse", "HEAD");
  // A null branch marks the detached HEAD. The root is the real path of the repository, not one
  // that leads through the link.
  expect(await inspectGitRepository(link)).toMatchObject({ repoRoot: repo, head, branch: null });
});

test("looking runs no program that the repository names, and leaves the index alone", async () => {
  const repo = createRepo("repo", { "a.txt": "a\n", "touched.txt": "same\n", "touched.bin": "\0" });
  const trace = join(tempDir(), "ran");
  // Git knows no hook called spy, so this script runs only if a setting names it.
  addHook(repo, "spy", `touch ${trace}`);
  for (const key of ["core.fsmonitor", "diff.external"])
    git(repo, "config", key, join(repo, ".git/hooks/spy"));
  writeFiles(repo, { "a.txt": "b\n" });
  // Only the times change, so the index no longer matches them and git must compare contents. An
  // ordinary status would then save the new times to the index, which the byte comparison below
  // would show.
  for (const name of ["touched.txt", "touched.bin"]) utimesSync(join(repo, name), 1, 1);
  const index = readFileSync(join(repo, ".git/index"));

  expect((await getGitConveyorStatus(repo)).dirtyFiles).toBe(1);
  expect(Object.keys(await readGitStatus(repo))).toEqual(["a.txt"]);
  expect(await readWorkingDiff(repo)).not.toContain("touched");
  expect(existsSync(trace)).toBe(false);
  expect(readFileSync(join(repo, ".git/index"))).toEqual(index);
});

test("changed paths hold both names of a rename, whatever their characters", async () => {
  const repo = createRepo("repo", { "old name.txt": "text\n" });
  // Line-based git output quotes such a name, and a line break inside it would mislead anything
  // that splits on lines.
  git(repo, "mv", "old name.txt", "né\nw.txt");
  writeFiles(repo, { "deep/new.txt": "" });
  expect(await listChangedPaths(repo)).toEqual({
    tracked: ["né\nw.txt", "old name.txt"],
    untracked: ["deep/new.txt"],
  });
});

test("of several operations in progress the merge is named", async () => {
  const repo = createRepo();
  expect(await activeGitOperation(repo)).toBeNull();
  // Empty files will do, as it is their presence that tells of an operation.
  writeFiles(repo, { ".git/BISECT_LOG": "", ".git/MERGE_HEAD": "" });
  expect(await activeGitOperation(repo)).toBe("merge");
});

test("a worktree is made beside its repository, and neither its edits nor its commits can be lost", async () => {
  const repo = createRepo("Ünïcode Tåsk!");
  const worktrees = tempDir("work trees");
  const targetPath = worktreeTargetPath(worktrees, repo, "ws-1");
  // Nothing of 任务 is left in the branch name, which is built from `tab` and the id without its
  // `ws-`. In the path, `Ünïcode Tåsk!` loses its marks, capitals and punctuation and becomes
  // `unicode-task`.
  const branch = worktreeBranchName("任务", "ws-1712-abc123");
  expect([targetPath, branch]).toEqual([
    join(worktrees, "unicode-task/unicode-task-ws-1"),
    "oru/tab-1712-abc123",
  ]);

  await createGitWorktree({ sourceCwd: repo, targetPath, branch });
  // Even when asked from inside the worktree, inspection gives the main repository as the root.
  expect(await inspectGitRepository(targetPath)).toMatchObject({ repoRoot: repo, branch });
  expect(await listGitWorktrees(repo)).toMatchObject([
    { path: repo, branch: "main", bare: false },
    { path: targetPath, branch, head: git(repo, "rev-parse", "HEAD") },
  ]);

  writeFiles(targetPath, { "new.txt": "work" });
  await expect(removeGitWorktree(repo, targetPath)).rejects.toThrow("untracked");
  commitFiles(targetPath, { "new.txt": "work" });
  await removeGitWorktree(repo, targetPath);
  // The commit is now held by this branch alone, since main never received it; deleting the branch
  // would lose the work.
  await expect(deleteMergedBranch(repo, branch)).rejects.toThrow("not fully merged");
});

test("the HEAD watcher sees switches, and commit after commit on a branch in a new folder", async () => {
  const repo = createRepo();
  const onChange = vi.fn();
  onTestFinished(watchGitHead(repo, onChange));
  // Nothing tells when the watch stands, so knock until it answers.
  let knocks = 0;
  await vi.waitFor(
    () => {
      // A new branch leaves HEAD alone but writes among the refs. The counter gives each knock its
      // own name, because git refuses to create a branch that exists.
      if (onChange.mock.calls.length === 0) git(repo, "branch", `knock-${knocks++}`);
      expect(onChange).toHaveBeenCalled();
    },
    { interval: 1_000, timeout: 20_000 },
  );

  // The slashes in the name call for new folders among the refs, which weren't there when the
  // watch began. The second commit shows that the watch outlives the first one's update of the
  // same ref.
  for (const change of [
    () => git(repo, "switch", "--create", "feature/deep/x"),
    () => commitFiles(repo, { "a.txt": "1" }),
    () => commitFiles(repo, { "a.txt": "2" }),
    () => git(repo, "switch", "--detach"),
  ]) {
    onChange.mockClear();
    change();
    await expect.poll(() => onChange).toHaveBeenCalled();
  }
});

test("the HEAD watcher notices that a folder becomes a repository, also again, and goes on from there", async () => {
  const folder = tempDir("plain");
  const onChange = vi.fn();
  onTestFinished(watchGitHead(folder, onChange));
  await vi.waitFor(
    () => {
      // A repository made before the watch stood may go unseen, so each try removes it and starts
      // again; `force` covers the first try, when there is none.
      if (onChange.mock.calls.length === 0) {
        rmSync(join(folder, ".git"), { recursive: true, force: true });
        git(folder, "init", "--initial-branch=main");
      }
      expect(onChange).toHaveBeenCalled();
    },
    { interval: 1_000, timeout: 20_000 },
  );
  const reports = async (change: () => void) => {
    onChange.mockClear();
    change();
    await expect.poll(() => onChange).toHaveBeenCalled();
  };
  await reports(() => git(folder, "switch", "--create", "feature"));
  // The removal must itself be reported, and leaves a plain folder again, so the last step needs a
  // watcher that has gone back to waiting for a repository.
  await reports(() => rmSync(join(folder, ".git"), { recursive: true }));
  await reports(() => git(folder, "init", "--initial-branch=second"));
});
