// Real repositories on disk, and a GitHub made of bare repositories and the stand-in `gh`.
import { execFileSync } from "node:child_process";
import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { basename, dirname, join } from "node:path";
import { tempDir } from "./sandbox";
import { putOnPath, readJsonLines, setEnv } from "./stand-ins";

type Files = Record<string, string | Uint8Array>;

/** Runs git and returns its output without the final line feed. */
export function git(cwd: string, ...args: string[]): string {
  return execFileSync("git", args, { cwd, encoding: "utf8", stdio: "pipe" }).trimEnd();
}

export function writeFiles(folder: string, files: Files): void {
  for (const [name, content] of Object.entries(files)) {
    mkdirSync(dirname(join(folder, name)), { recursive: true });
    writeFileSync(join(folder, name), content);
  }
}

export function commitFiles(repo: string, files: Files, message = "Change files"): void {
  writeFiles(repo, files);
  git(repo, "--literal-pathspecs", "add", "--force", "--", ...Object.keys(files));
  git(repo, "commit", "-m", message);
}

/** A repository on the branch "main" with one commit of the files; with no files, without any commit. */
export function createRepo(name = "repo", files: Files = { "README.md": "# Sample\n" }): string {
  const repo = tempDir(name);
  git(repo, "init", "--initial-branch=main");
  git(repo, "config", "user.name", "Test User");
  git(repo, "config", "user.email", "test@example.com");
  if (Object.keys(files).length > 0) commitFiles(repo, files, "First commit");
  return repo;
}

export function addHook(repo: string, name: string, script: string): void {
  mkdirSync(join(repo, ".git/hooks"), { recursive: true });
  writeFileSync(join(repo, ".git/hooks", name), `#!/bin/sh\n${script}\n`, { mode: 0o755 });
}

export interface PullRequest {
  repo: string;
  number: number;
  url: string;
  base: string;
  headRefName: string;
  headRepositoryOwner: { login: string };
  title: string;
  body: string;
  draft: boolean;
  /** Once it is merged, as what follows. */
  headRefOid?: string;
  commits?: { oid: string }[];
}

interface GitHubState {
  pullRequests: PullRequest[];
  failures: { match: string; message: string }[];
}

/**
 * Until the test ends, https://github.com/ leads to local bare repositories and `gh` is the stand-in.
 * The host remembers for a minute whether a branch has a pull request, so use new names in every test.
 */
export function fakeGitHub() {
  const folder = tempDir("github");
  const statePath = join(folder, "state.json");
  const readState = (): GitHubState => JSON.parse(readFileSync(statePath, "utf8"));
  const update = (change: Partial<GitHubState>) =>
    writeFileSync(statePath, JSON.stringify({ ...readState(), ...change }));

  writeFiles(folder, {
    "state.json": JSON.stringify({ pullRequests: [], failures: [] }),
    gitconfig: `[url "${folder}/"]\n\tinsteadOf = https://github.com/\n`,
  });
  setEnv({ STANDIN_GH: folder, GIT_CONFIG_GLOBAL: join(folder, "gitconfig") });
  putOnPath("gh/gh.mjs", ["gh"]);

  return {
    /** Gives the repository a remote and pushes its branch there. Returns the folder of the bare repository. */
    publish(repo: string, name = `acme/${basename(repo)}`, remote = "origin"): string {
      git(folder, "init", "--bare", "--initial-branch=main", `${name}.git`);
      git(repo, "remote", "add", remote, `https://github.com/${name}.git`);
      git(repo, "push", ...(remote === "origin" ? ["--set-upstream"] : []), remote, "HEAD");
      return join(folder, `${name}.git`);
    },
    pullRequests: () => readState().pullRequests,
    /** A pull request that somebody opened earlier; returns its address. */
    openPullRequest(repo: string, headRefName: string, login = dirname(repo)): string {
      const { pullRequests } = readState();
      const number = pullRequests.filter((other) => other.repo === repo).length + 1;
      const url = `https://github.com/${repo}/pull/${number}`;
      const texts = { base: "main", title: headRefName, body: "", draft: false };
      update({
        pullRequests: [
          ...pullRequests,
          { repo, number, url, headRefName, headRepositoryOwner: { login }, ...texts },
        ],
      });
      return url;
    },
    /** Brings one up to date, merges it as a single new commit, and deletes its branch. */
    squash(url: string): void {
      const { pullRequests } = readState();
      const merged = pullRequests.find((other) => other.url === url)!;
      const remote = join(folder, `${merged.repo}.git`);
      const author = ["-c", "user.name=Reviewer", "-c", "user.email=reviewer@example.com"];
      const make = [...author, "commit-tree", `${merged.headRefName}^{tree}`, "-m", merged.title];
      const commit = git(remote, ...make, "-p", merged.base);
      merged.headRefOid = git(remote, ...make, "-p", merged.headRefName, "-p", merged.base);
      const commits = git(remote, "rev-list", `${merged.base}..${merged.headRefOid}`).split("\n");
      merged.commits = commits.map((oid) => ({ oid }));
      git(remote, "update-ref", `refs/heads/${merged.base}`, commit);
      git(remote, "branch", "-D", merged.headRefName);
      update({ pullRequests });
    },
    /** From now on `gh` fails whenever its arguments, joined by blanks, contain `match`. */
    failOn: (match: string, message: string) =>
      update({ failures: [...readState().failures, { match, message }] }),
    recover: () => update({ failures: [] }),
    /** The arguments of every `gh` call so far. */
    calls: () => readJsonLines<string[]>(join(folder, "calls.jsonl")),
  };
}
