import { join } from "node:path";
import { createLocalBranch, listLocalBranches, switchLocalBranch } from "@main/git/conveyor-branches";
import { createGitWorktree } from "@main/git/git-worktree";
import { commitFiles, createRepo, git, writeFiles } from "@test/support/git";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";

const refusal = (message: string) => ({
  name: "GitSwitchRefusal",
  message: expect.stringContaining(message),
});

test("a new branch takes the changes along; a switch never does", async () => {
  const repo = createRepo();
  writeFiles(repo, { "draft.txt": "" });
  expect(await createLocalBranch(repo, "feature/x")).toMatchObject({ branch: "feature/x", dirtyFiles: 1 });
  await expect(switchLocalBranch(repo, "main")).rejects.toMatchObject(
    refusal("Commit or discard your changes"),
  );

  commitFiles(repo, { "draft.txt": "" });
  expect(await switchLocalBranch(repo, "main")).toMatchObject({ branch: "main" });
  expect(await listLocalBranches(repo)).toEqual(["feature/x", "main"]);
  expect(await listLocalBranches(tempDir())).toEqual([]);
});

test("a new branch can be pushed, also when the user's git lets each one track where it begins", async () => {
  const repo = createRepo();
  git(repo, "config", "branch.autoSetupMerge", "always");
  await createLocalBranch(repo, "topic");
  await createGitWorktree({ sourceCwd: repo, targetPath: join(tempDir(), "task"), branch: "task" });
  expect(git(repo, "branch", "--format=%(refname:short) %(upstream)")).toBe("main \ntask \ntopic");
});

test("names that git would misread are refused", async () => {
  const repo = createRepo();
  git(repo, "switch", "--create", "other");
  git(repo, "update-ref", "refs/heads/-f", "HEAD");
  for (const name of ["-f", "missing"]) {
    await expect(switchLocalBranch(repo, name)).rejects.toMatchObject(
      refusal("Choose an existing local branch"),
    );
  }
  for (const name of ["-x", "two words", "@{-1}", ""]) {
    await expect(createLocalBranch(repo, name)).rejects.toMatchObject(
      refusal(`"${name}" is not a valid branch name`),
    );
  }
  await expect(createLocalBranch(repo, "main")).rejects.toMatchObject(refusal('"main" already exists'));
});

test("no branch changes in the middle of a rebase", async () => {
  const repo = createRepo();
  writeFiles(repo, { ".git/rebase-merge/head-name": "" });
  await expect(switchLocalBranch(repo, "main")).rejects.toMatchObject(refusal("a Git rebase is in progress"));
  await expect(createLocalBranch(repo, "new")).rejects.toMatchObject(refusal("a Git rebase is in progress"));
});

test("ignored files in the way of a switch are named, not overwritten", async () => {
  const repo = createRepo("repo", { ".gitignore": "*.env\n" });
  git(repo, "switch", "--create", "other");
  commitFiles(repo, { "a.env": "theirs", "b.env": "theirs" });
  git(repo, "switch", "main");
  writeFiles(repo, { "a.env": "mine", "b.env": "mine" });
  await expect(switchLocalBranch(repo, "other")).rejects.toMatchObject(
    refusal("then switch again:\na.env\nb.env"),
  );
});
