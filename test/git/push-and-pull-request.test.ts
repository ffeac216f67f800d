import { readFileSync } from "node:fs";
import { delimiter, join } from "node:path";
import { switchLocalBranch } from "@main/git/conveyor-branches";
import { createPullRequest } from "@main/git/conveyor-pull-request";
import { pushBranch } from "@main/git/conveyor-push";
import { getGitConveyorStatus } from "@main/git/conveyor-status";
import { ExpiringLookupCache } from "@main/git/expiring-lookup-cache";
import { extractGitHubPullRequestUrl, githubRepoFromRemote } from "@main/git/github-address";
import {
  readPullRequestBody,
  resolvePullRequestHeadBranch,
  runCommand,
  updatePullRequestBody,
} from "@main/git/github-cli";
import { readGitStatus } from "@main/git/workspace-status";
import { workspaceTrustStore } from "@main/trust/workspace-trust";
import { NOT_A_REPOSITORY_STATUS } from "@shared/git/types";
import { addHook, commitFiles, createRepo, fakeGitHub, git, writeFiles } from "@test/support/git";
import { standInProgram } from "@test/support/programs";
import { tempDir } from "@test/support/sandbox";
import { expect, onTestFinished, test, vi } from "vitest";

const texts = { title: " Secret title ", body: "- a list\n" };

/** The branch "feature", made from origin/main and one commit ahead of it. */
function featureBranch(name: string) {
  const github = fakeGitHub();
  const repo = createRepo(name);
  const remote = github.publish(repo);
  git(repo, "switch", "--create", "feature", "origin/main");
  commitFiles(repo, { "a.txt": "a" }, "Add a");
  return { github, repo, remote };
}

test("a plain folder and a repository without commits have a status", async () => {
  expect(await getGitConveyorStatus(tempDir())).toEqual(NOT_A_REPOSITORY_STATUS);
  expect(await getGitConveyorStatus(createRepo("repo", {}))).toEqual({
    ...NOT_A_REPOSITORY_STATUS,
    branch: "main",
  });
});

test.each([true, false])(
  "a branch made from origin/main is never pushed onto main (default recorded: %s)",
  async (recorded) => {
    const { repo, remote } = featureBranch(`never-${recorded}`);
    if (recorded) git(repo, "remote", "set-head", "origin", "main");
    writeFiles(repo, { "untracked.txt": "" });
    expect(await getGitConveyorStatus(repo)).toEqual({
      branch: "feature",
      head: git(repo, "rev-parse", "HEAD"),
      lastCommitMessage: "Add a",
      dirtyFiles: 1,
      dirtyTrackedFiles: 0,
      ahead: 1,
      behind: 0,
      hasUpstream: true,
      pushRemote: "origin",
      upstreamBranch: null,
      baseBranch: "main",
      aheadOfBase: 1,
      remoteUrl: `https://github.com/acme/never-${recorded}.git`,
      pullRequestRepo: `acme/never-${recorded}`,
      openPullRequest: null,
    });

    expect(await pushBranch(repo)).toMatchObject({ upstreamBranch: "feature", ahead: 0, aheadOfBase: 1 });
    expect(git(remote, "log", "--format=%s", "main")).toBe("First commit");
    expect(git(remote, "log", "-1", "--format=%s", "feature")).toBe("Add a");
  },
);

test("a branch made from any other one is published under its own name, but where the user leads it elsewhere", async () => {
  const { repo, remote } = featureBranch("develop");
  git(repo, "push", "origin", "main:develop");
  git(repo, "switch", "--create", "part", "origin/develop");
  commitFiles(repo, { "b.txt": "b" }, "Add b");
  expect(await pushBranch(repo)).toMatchObject({ upstreamBranch: "part" });
  expect(git(remote, "log", "--format=%s", "develop")).toBe("First commit");
  git(repo, "push", "--set-upstream", "origin", "part:theirs");
  expect(await getGitConveyorStatus(repo)).toMatchObject({ upstreamBranch: "theirs" });
});

test("a branch that was deleted on the remote is unpublished, and is pushed again", async () => {
  const { repo } = featureBranch("deleted");
  await pushBranch(repo);
  git(repo, "push", "origin", "--delete", "feature");
  expect(await getGitConveyorStatus(repo)).toMatchObject({ hasUpstream: false, ahead: 0 });
  expect(await pushBranch(repo)).toMatchObject({ hasUpstream: true });
});

test.each(["main", "develop"])(
  "a clone of %s alone can open a pull request after its first push",
  async (only) => {
    const { repo, remote } = featureBranch(`single-${only}`);
    git(repo, "push", "origin", "main:develop");
    const clone = tempDir("clone");
    git(clone, "clone", "--single-branch", `--branch=${only}`, remote, ".");
    git(clone, "remote", "set-url", "origin", `https://github.com/acme/single-${only}.git`);
    git(clone, "switch", "--create", "topic");
    const settings = git(clone, "config", "--get-regexp", "^remote");
    expect(await pushBranch(clone)).toMatchObject({ hasUpstream: true, ahead: 0, baseBranch: "main" });
    git(
      clone,
      "-c",
      "user.name=T",
      "-c",
      "user.email=t@example.com",
      "commit",
      "--allow-empty",
      "-m",
      "More",
    );
    expect(await getGitConveyorStatus(clone)).toMatchObject({ hasUpstream: true, ahead: 1 });
    await pushBranch(clone);
    expect((await createPullRequest(clone, texts)).url).toContain("/pull/1");
    expect(git(clone, "config", "--get-regexp", "^remote")).toBe(settings);
  },
);

test("what is meant for one branch is refused when another is checked out", async () => {
  const { repo, remote } = featureBranch("switched");
  const refusal = "main is no longer the current branch";
  await expect(pushBranch(repo, "main")).rejects.toThrow(refusal);
  expect(git(remote, "branch", "--list", "feature")).toBe("");
  await pushBranch(repo, "feature");
  await expect(createPullRequest(repo, { ...texts, branch: "main" })).rejects.toThrow(refusal);
});

test("a push is refused with changes, towards a local upstream and from a detached HEAD", async () => {
  const repo = createRepo();
  git(repo, "switch", "--create", "topic", "--track", "main");
  await expect(pushBranch(repo)).rejects.toThrow("upstream is the local repository");
  writeFiles(repo, { "README.md": "changed" });
  await expect(pushBranch(repo)).rejects.toThrow("Commit the working tree before pushing");
  git(repo, "switch", "--detach");
  await expect(pushBranch(repo)).rejects.toThrow("detached HEAD");
});

test("a push over ssh notices a line that has died, but for whoever has an ssh command of their own", async () => {
  const { repo } = featureBranch("ssh");
  git(repo, "remote", "set-url", "origin", "ssh://git@harbour.example/repo");
  const bin = tempDir("bin");
  onTestFinished(() => void vi.unstubAllEnvs());
  vi.stubEnv("PATH", bin + delimiter + process.env.PATH);
  const [ssh, own] = ["ssh", "own-ssh"].map((name) => standInProgram(bin, name, { exitCode: 1 }));
  await expect(pushBranch(repo)).rejects.toThrow("git push");
  expect(ssh!.calls()).toEqual([expect.arrayContaining(["ServerAliveInterval=20", "git@harbour.example"])]);
  git(repo, "config", "core.sshCommand", "own-ssh");
  await expect(pushBranch(repo)).rejects.toThrow("git push");
  expect([ssh!.calls().length, own!.calls().length > 0]).toEqual([1, true]);
});

test("what lies about in a submodule holds nothing up", async () => {
  const { repo } = featureBranch("submodule");
  git(repo, "-c", "protocol.file.allow=always", "submodule", "add", createRepo("inner"), "inner");
  git(repo, "commit", "-m", "Add inner");
  writeFiles(repo, { "inner/stray.txt": "", "inner/README.md": "changed" });
  await workspaceTrustStore.trust(repo);
  expect(await getGitConveyorStatus(repo)).toMatchObject({ dirtyFiles: 0, dirtyTrackedFiles: 0 });
  expect(await readGitStatus(repo)).toEqual({});
  expect(await pushBranch(repo)).toMatchObject({ ahead: 0 });
  await createPullRequest(repo, texts);
  expect(await switchLocalBranch(repo, "main")).toMatchObject({ branch: "main" });
  expect(readFileSync(join(repo, "inner/README.md"), "utf8")).toBe("changed");
});

test("a refusal names the changes outside the workspace, and a hook's words come first", async () => {
  const { repo } = featureBranch("sibling");
  commitFiles(repo, { "app/a.txt": "a", "lib/l.txt": "l" });
  const app = join(repo, "app");
  writeFiles(repo, { "lib/l.txt": "changed", "app/new.txt": "" });
  const elsewhere = /\nChanged outside this workspace:\nlib\/l\.txt$/;
  await expect(pushBranch(app)).rejects.toThrow(elsewhere);
  await expect(createPullRequest(app, texts)).rejects.toThrow(elsewhere);
  await expect(switchLocalBranch(app, "main")).rejects.toThrow(elsewhere);

  git(repo, "checkout", "lib");
  addHook(repo, "pre-push", "echo 3 tests fail; exit 1");
  await expect(pushBranch(app)).rejects.toThrow(/^3 tests fail\n.*git push failed$/s);
});

test("a pull request that the agent has opened meanwhile is refused with its address, and shows from then on", async () => {
  const { github, repo } = featureBranch("meanwhile");
  await pushBranch(repo);
  expect(await getGitConveyorStatus(repo)).toMatchObject({ openPullRequest: null });
  const url = github.openPullRequest("acme/meanwhile", "feature");
  await expect(createPullRequest(repo, texts)).rejects.toThrow(url);
  expect(await getGitConveyorStatus(repo)).toMatchObject({ openPullRequest: { number: 1, url } });
});

test("a pull request is opened once, after the push, and shows without asking GitHub again", async () => {
  const { github, repo } = featureBranch("once");
  await expect(createPullRequest(repo, { ...texts, title: " " })).rejects.toThrow("title is required");
  await expect(createPullRequest(repo, texts)).rejects.toThrow("Push the branch before");
  await pushBranch(repo);

  const url = "https://github.com/acme/once/pull/1";
  expect(await createPullRequest(repo, { ...texts, base: " " })).toEqual({ url, output: url });
  expect((await getGitConveyorStatus(repo)).openPullRequest).toEqual({ number: 1, url });
  await expect(createPullRequest(repo, texts)).rejects.toThrow(`#1 is already open for this branch: ${url}`);
  expect(github.calls().map((args) => args[1])).toEqual(["list", "create"]);
  expect(github.pullRequests()).toMatchObject([
    { base: "main", title: "Secret title", body: "- a list", draft: false },
  ]);

  await updatePullRequestBody(repo, url, "New\ntext");
  expect(await readPullRequestBody(repo, url)).toBe("New\ntext");
  expect(await resolvePullRequestHeadBranch(repo, url)).toBe("feature");
});

test("from a fork, the pull request goes upstream, and another fork's branch of that name is not ours", async () => {
  const { github, repo } = featureBranch("fork");
  github.publish(repo, "source/fork", "upstream");
  github.openPullRequest("source/fork", "feature", "stranger");
  expect(await pushBranch(repo)).toMatchObject({
    pullRequestRepo: "source/fork",
    baseBranch: null,
    openPullRequest: null,
  });

  await expect(createPullRequest(repo, texts)).rejects.toThrow("The remote has no base branch");
  await createPullRequest(repo, { title: "T", body: "", base: " develop ", draft: true });
  expect(github.calls().at(-1)?.join(" ")).toBe(
    "pr create --repo source/fork --base develop --head acme:feature --title T --body  --draft",
  );
});

test("from a fork, the pull request goes to the main branch of its source, whatever that is called", async () => {
  const { github, repo } = featureBranch("trunk");
  const source = github.publish(repo, "source/trunk", "upstream");
  git(repo, "push", "upstream", "main", "main:develop", "main:trunk");
  git(repo, "push", "origin", "main:develop");
  git(repo, "remote", "set-head", "origin", "develop");
  expect(await getGitConveyorStatus(repo)).toMatchObject({ baseBranch: "develop" });
  git(source, "symbolic-ref", "HEAD", "refs/heads/trunk");
  expect(await pushBranch(repo)).toMatchObject({ baseBranch: "trunk", aheadOfBase: 1 });
  await createPullRequest(repo, texts);
  expect(github.pullRequests()).toMatchObject([{ repo: "source/trunk", base: "trunk" }]);
});

test("an open pull request is found whatever the case of its owner", async () => {
  const { github, repo } = featureBranch("found");
  const url = github.openPullRequest("acme/found", "feature", "ACME");
  expect((await pushBranch(repo)).openPullRequest).toEqual({ number: 1, url });
});

test("without a login the status still answers, and the failure to create repeats no title", async () => {
  const { github, repo } = featureBranch("logged-out");
  github.failOn("pr", "please log in");
  expect((await pushBranch(repo)).openPullRequest).toBeNull();
  await expect(createPullRequest(repo, texts)).rejects.toThrow(/^gh pr create failed: please log in$/);
  await expect(runCommand("sleep", ["60", "1", "2"], repo, 20)).rejects.toThrow(/^sleep 60 1 timed out$/);
});

test("a lookup is shared until it expires", async () => {
  let now = 0;
  let lookups = 0;
  const cache = new ExpiringLookupCache<number>(60, () => now);
  const ask = () => cache.get("key", async () => ++lookups);
  expect(await Promise.all([ask(), ask()])).toEqual([1, 1]);
  now = 60;
  expect(await ask()).toBe(2);
});

test.each([
  ["git@github.com:Acme/app.git", "Acme/app"],
  [" https://GitHub.com/acme/app\n", "acme/app"],
  ["ssh://git@github.com/acme/app.git", "acme/app"],
  ["https://notgithub.com/acme/app", null],
  ["https://github.com/acme", null],
])("the remote %j is the repository %j", (url, repo) => {
  expect(githubRepoFromRemote(url)).toBe(repo);
});

test("a pull request's address is found inside a prompt", () => {
  const prompt = "Not https://example.com/a/b/pull/1 but https://github.com/a/b/pull/12/files, please";
  expect(extractGitHubPullRequestUrl(prompt)).toBe("https://github.com/a/b/pull/12");
});
