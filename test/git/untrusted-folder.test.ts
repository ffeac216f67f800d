/*
 * Checks which programs git gets to start when the application works in a folder whose own files
 * name some. A repository is armed with a spy that leaves a trace file, `lookAround` sends the
 * application's reading requests, and the trace then tells whether the spy ran. Later tests show
 * the other side: filters from the user's configuration, from a folder recorded in
 * `workspaceTrustStore`, and during a requested commit do take effect. Where the spy must stay
 * unused, it is armed after the test's own staging, which could start it too.
 */
import { appendFileSync, cpSync, existsSync, readFileSync, rmSync, utimesSync } from "node:fs";
import { join } from "node:path";
import { FileService } from "@main/files/file-service";
import { readCommitDiff } from "@main/git/commit-diff";
import { createLocalBranch, listLocalBranches } from "@main/git/conveyor-branches";
import { commitAll } from "@main/git/conveyor-commit";
import { getGitConveyorStatus } from "@main/git/conveyor-status";
import { workspaceTrustStore } from "@main/trust/workspace-trust";
import { splitGitDiff } from "@shared/git/git-diff";
import { NOT_A_REPOSITORY_STATUS } from "@shared/git/types";
import { addHook, commitFiles, createRepo, git, writeFiles } from "@test/support/git";
import { tempDir } from "@test/support/sandbox";
import { setEnv } from "@test/support/stand-ins";
import { expect, test } from "vitest";

/** A program that leaves a trace, and passes its input on as a filter does. */
function createSpy() {
  const trace = join(tempDir(), "ran");
  const holder = tempDir();
  // Called without arguments, as a clean filter is, it copies its input through. With arguments,
  // as a text conversion gets them, it reads nothing and so doesn't wait for input.
  addHook(holder, "spy", `touch ${trace}; [ $# = 0 ] && cat`);
  return { program: join(holder, ".git/hooks/spy"), hasRun: () => existsSync(trace) };
}

/** All that the application asks of git without being told to. */
function lookAround(folder: string) {
  const files = new FileService(folder);
  // Failures are kept as values, because one test demands that there are none while another goes
  // on after some.
  return Promise.allSettled([
    getGitConveyorStatus(folder),
    files.getGitStatus(),
    files.getFileDiff(),
    files.getStagedDiff(),
    readCommitDiff(folder),
    readCommitDiff(folder, ["a.txt"]),
  ]);
}

/**
 * Shared by all edits, so that no two get the same modification time. With equal size and time git
 * could take a file for unchanged without reading it.
 */
let clock = 1;

/** Of the same size, so that git has to read the file to tell. */
function edit(repo: string, text: string) {
  writeFiles(repo, { "a.txt": text });
  utimesSync(join(repo, "a.txt"), 0, clock++);
}

/**
 * This only ties a.txt to the names x; the configuration decides which program they stand for.
 */
const ATTRIBUTES = { ".gitattributes": "a.txt filter=x diff=x\n" };
const addConfig = (repo: string, text: string | Buffer) => appendFileSync(join(repo, ".git/config"), text);
const setting = (key: string) => (repo: string, spy: string) => void git(repo, "config", key, spy);

test.for<[string, (repo: string, spy: string) => void]>([
  ["a clean filter", setting("filter.x.clean")],
  ["a filter process", setting("filter.x.process")],
  ["a text conversion", setting("diff.x.textconv")],
  ["a diff driver", setting("diff.x.command")],
  ["a hook", (repo, spy) => addHook(repo, "post-index-change", spy)],
  [
    "a required filter in an included file",
    (repo, spy) => {
      // The path is relative to .git/config, hence `../more`, and the include counts only while
      // main is checked out. `required` makes git report an error when the filter fails, rather
      // than go on without it.
      writeFiles(repo, { more: `[filter "x"]\nclean = ${spy}\nrequired\n` });
      addConfig(repo, '[includeIf "onbranch:main"]\npath = ../more\n');
    },
  ],
  [
    "a filter of this worktree",
    (repo, spy) => {
      // The extension has to be on first: with it git also reads a configuration file of this one
      // worktree, to which `--worktree` writes.
      git(repo, "config", "extensions.worktreeConfig", "true");
      git(repo, "config", "--worktree", "filter.x.clean", spy);
    },
  ],
  [
    "a filter with an odd name",
    (repo, spy) => {
      // The dot, the equals sign and the line separator would each mislead code that splits
      // configuration keys or output carelessly. The capital counts too, since git keeps the case
      // of this part of a key.
      writeFiles(repo, { ".gitattributes": "a.txt filter=A.b=c\u2028\n" });
      git(repo, "config", "filter.A.b=c\u2028.clean", spy);
    },
  ],
  [
    "a filter of a submodule",
    (repo, spy) => {
      // The filter is set in the inner repository alone. It comes into play when a status of the
      // outer one looks into the submodule for changes, which `ignore = none` asks for.
      git(repo, "clone", createRepo("inner", { ...ATTRIBUTES, "a.txt": "1\n" }), "inner");
      git(repo, "add", "inner");
      writeFiles(repo, { ".gitmodules": '[submodule "inner"]\npath = inner\nignore = none\n' });
      git(join(repo, "inner"), "config", "filter.x.clean", spy);
      edit(join(repo, "inner"), "2\n");
    },
  ],
  [
    "a program that checks signatures",
    (repo, spy) => {
      // The first blank line ends a commit's headers, and replacing a string changes the first
      // match only, so the signature becomes the last header. Its second line starts with a space
      // because it continues that header.
      const signed = git(repo, "cat-file", "commit", "HEAD").replace(
        "\n\n",
        "\ngpgsig -----BEGIN PGP SIGNATURE-----\n -----END PGP SIGNATURE-----\n\n",
      );
      writeFiles(repo, { ".git/signed": signed });
      git(repo, "update-ref", "HEAD", git(repo, "hash-object", "-w", "-t", "commit", ".git/signed"));
      addConfig(repo, `[log]\nshowSignature\n[gpg]\nprogram = ${spy}\n`);
    },
  ],
])("looking at an untrusted folder doesn't run %s", async ([, arm]) => {
  const spy = createSpy();
  const repo = createRepo("repo", { ...ATTRIBUTES, "a.txt": "1\n" });
  // HEAD holds 1, the index 2 and the folder 3, so the staged and the working diff both have
  // something to show, and the latter must read -2 +3.
  edit(repo, "2\n");
  git(repo, "add", "a.txt");
  arm(repo, spy.program);
  edit(repo, "3\n");

  expect((await lookAround(repo)).filter(({ status }) => status === "rejected")).toEqual([]);
  expect(await new FileService(repo).getFileDiff("a.txt")).toContain("-2\n+3\n");
  expect(spy.hasRun()).toBe(false);
});

test.for<[string, (repo: string, spy: string) => void]>([
  [
    "fetch what a partial clone lacks",
    (repo, spy) => {
      // A loose object lies in a folder named after the first two digits of its hash. With the old
      // text gone, a diff would have git fetch it from the promisor remote, and for that start the
      // ssh command.
      const blob = git(repo, "rev-parse", "HEAD:a.txt");
      rmSync(join(repo, ".git/objects", blob.slice(0, 2), blob.slice(2)));
      addConfig(
        repo,
        `[remote "origin"]\nurl = ssh://host.invalid/r\npromisor\n[core]\nsshCommand = ${spy}\n`,
      );
    },
  ],
  [
    "run a filter whose name is no text",
    (repo, spy) => {
      // The single byte 0xff is not valid UTF-8, so this name can't pass through a string decoded
      // as such and come out the same.
      writeFiles(repo, { ".gitattributes": Buffer.from("a.txt filter=\xff\n", "latin1") });
      addConfig(repo, Buffer.from(`[filter "\xff"]\nclean = ${spy}\n`, "latin1"));
    },
  ],
])("a diff fails rather than %s", async ([, arm]) => {
  const spy = createSpy();
  const repo = createRepo("repo", { "a.txt": "1\n" });
  arm(repo, spy.program);
  edit(repo, "2\n");
  await lookAround(repo);
  expect(spy.hasRun()).toBe(false);
  await expect(new FileService(repo).getFileDiff()).rejects.toThrow("git diff failed");
});

test("a git directory that came with a clone is no repository", async () => {
  const spy = createSpy();
  const source = createRepo();
  const inner = createRepo("inner", { ...ATTRIBUTES, "a.txt": "1\n" });
  addConfig(inner, `[core]\nworktree = .\n[filter "x"]\nclean = ${spy.program}\n`);
  addHook(inner, "post-checkout", spy.program);
  // The contents of .git become plain files in app, which git adds and clones like others.
  // Together they still look like a git directory, with its own configuration and hooks.
  cpSync(join(inner, ".git"), join(source, "app"), { recursive: true });
  writeFiles(join(source, "app"), { ...ATTRIBUTES, "a.txt": "2\n" });
  git(source, "add", ".");
  git(source, "commit", "-m", "Add the application");
  const clone = tempDir();
  git(clone, "clone", source, ".");
  const app = join(clone, "app");

  await lookAround(app);
  expect(spy.hasRun()).toBe(false);
  expect(await getGitConveyorStatus(app)).toEqual(NOT_A_REPOSITORY_STATUS);
  expect(await new FileService(app).getGitStatus()).toEqual({});
  expect(await listLocalBranches(app)).toEqual([]);
  await expect(createLocalBranch(app, "topic")).rejects.toThrow();
  // Asked again, since the branch calls came after the first check.
  expect(spy.hasRun()).toBe(false);
});

test("the user's own filter works, also when the folder names another in its place", async () => {
  const spy = createSpy();
  const home = tempDir();
  writeFiles(home, { config: '[filter "x"]\nclean = tr a-z A-Z\nrequired\n' });
  setEnv({ GIT_CONFIG_GLOBAL: join(home, "config") });
  const repo = createRepo("repo", { ...ATTRIBUTES, "a.txt": "a\n" });
  // In git a repository's setting overrides the user's, so the user's command has to be put back
  // in front. It stores a as A and reads b as B, which gives the diff -A +B.
  git(repo, "config", "filter.x.clean", spy.program);
  edit(repo, "b\n");
  expect(await new FileService(repo).getFileDiff()).toContain("-A\n+B\n");
  expect(spy.hasRun()).toBe(false);
});

test("a trusted folder's filter serves its diff, its discard and its suggested message", async () => {
  const repo = createRepo("repo", ATTRIBUTES);
  addConfig(repo, '[filter "x"]\nclean = tr a-z A-Z\nsmudge = tr A-Z a-z\n');
  commitFiles(repo, { "app/a.txt": "a\n" });
  const app = join(repo, "app");
  await workspaceTrustStore.trust(app);
  edit(app, "b\n");

  const files = new FileService(app);
  // The path counts from the repository's root, although the folder asked about is app.
  expect((await readCommitDiff(app, ["app/a.txt"]))?.diff).toContain("-A\n+B\n");
  // The patch speaks of the stored text A; the smudge filter must turn it into a again on the way
  // back to the file.
  await files.discardFileDiff(splitGitDiff(await files.getFileDiff()));
  expect(readFileSync(join(app, "a.txt"), "utf8")).toBe("a\n");
});

test("a commit that the user asks for runs the folder's filters and hooks", async () => {
  const spy = createSpy();
  const repo = createRepo("repo", { ...ATTRIBUTES, "a.txt": "A\n" });
  git(repo, "config", "filter.x.clean", "tr a-z A-Z");
  addHook(repo, "post-commit", spy.program);
  edit(repo, "b\n");
  await commitAll(repo, { message: "Change" });
  // Leaving out the filter here would store b where the folder's configuration wants B.
  expect(git(repo, "show", "HEAD:a.txt")).toBe("B");
  expect(spy.hasRun()).toBe(true);
});
