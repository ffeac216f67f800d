import { readFileSync, rmSync } from "node:fs";
import { join } from "node:path";
import { readCommitDiff } from "@main/git/commit-diff";
import { commitAll } from "@main/git/conveyor-commit";
import { addHook, createRepo, git, writeFiles } from "@test/support/git";
import { tempDir } from "@test/support/sandbox";
import { expect, test } from "vitest";

const message = "Do it";
const committed = (repo: string) => git(repo, "show", "--name-only", "--no-renames", "--format=").split("\n");
const index = (repo: string) => readFileSync(join(repo, ".git/index"));

/** The workspace is app/, one of two projects in the repository; every file is changed and one is new. */
function changedProject() {
  const names = ["app/a.txt", "app/n[1].txt", "app/n1.txt", "lib/l.txt"];
  const repo = createRepo("repo", {
    ".gitignore": "*.log\n",
    ...Object.fromEntries(names.map((name) => [name, `${name}\n`])),
  });
  writeFiles(
    repo,
    Object.fromEntries([...names, "app/new.txt", "app/x.log"].map((name) => [name, "changed\n"])),
  );
  return { repo, app: join(repo, "app") };
}

test("with nothing staged, the tracked changes of the workspace folder are committed", async () => {
  const { repo, app } = changedProject();
  const status = await commitAll(app, { message: `  ${message}\n` });
  expect(committed(repo)).toEqual(["app/a.txt", "app/n1.txt", "app/n[1].txt"]);
  expect(status).toMatchObject({ lastCommitMessage: message, dirtyFiles: 2, dirtyTrackedFiles: 1 });
  await expect(commitAll(app, { message })).rejects.toThrow("No tracked changes");
});

test("with something staged, only that is committed", async () => {
  const { repo, app } = changedProject();
  git(repo, "add", "app/new.txt");
  await commitAll(app, { message });
  expect(committed(repo)).toEqual(["app/new.txt"]);
});

test("a sibling's staged change blocks a whole commit, and stays out of a selected one", async () => {
  const { repo, app } = changedProject();
  git(repo, "add", "lib");
  await expect(commitAll(app, { message })).rejects.toThrow("staged files outside the active workspace");
  await commitAll(app, { message, paths: ["app/n[1].txt", "app/n[1].txt", "app/new.txt"] });
  expect(committed(repo)).toEqual(["app/n[1].txt"]);
  expect(git(repo, "diff", "--cached", "--name-only")).toBe("lib/l.txt");
});

test("a file moved in from a sibling is a staged change of that sibling too", async () => {
  const { repo, app } = changedProject();
  git(repo, "mv", "lib/l.txt", "app/l.txt");
  await expect(commitAll(app, { message })).rejects.toThrow("staged files outside the active workspace");
});

test("a file that was moved and then edited leaves its old name with the commit", async () => {
  const lines = Array.from({ length: 30 }, (_, line) => `${line}\n`).join("");
  const repo = createRepo("repo", { "old.txt": lines, "kept.txt": "kept\n" });
  git(repo, "mv", "old.txt", "new.txt");
  writeFiles(repo, { "new.txt": `${lines}edited\n` });
  // What the view of the working tree shows of it.
  expect(git(repo, "diff", "--name-only")).toBe("new.txt");
  await commitAll(repo, { message, paths: ["new.txt"] });
  expect(git(repo, "ls-tree", "--name-only", "HEAD").split("\n")).toEqual(["kept.txt", "new.txt"]);
  expect(git(repo, "status", "--porcelain")).toBe("");
});

test("a file that became a folder is committed with what is new in it", async () => {
  const repo = createRepo("repo", { tools: "all\n" });
  rmSync(join(repo, "tools"));
  writeFiles(repo, { "tools/build": "build\n" });
  const paths = ["tools", "tools/build"];
  expect((await readCommitDiff(repo, paths, ["tools/build"]))?.diff).toContain("-all");
  await commitAll(repo, { message, paths, newFiles: ["tools/build"] });
  expect(committed(repo)).toEqual(["tools", "tools/build"]);
  expect(git(repo, "status", "--porcelain")).toBe("");
});

test("a file that was only removed from the index stays out of git, also when the selection names it", async () => {
  const repo = createRepo("repo", { ".gitignore": "*.env\n", "keys.env": "secret\n", "a.txt": "a\n" });
  git(repo, "rm", "--cached", "keys.env");
  writeFiles(repo, { "a.txt": "changed\n" });
  await commitAll(repo, { message, paths: ["a.txt", "keys.env"] });
  expect(committed(repo)).toEqual(["a.txt"]);
  expect(git(repo, "diff", "--cached", "--name-status")).toBe("D\tkeys.env");
});

test("a commit takes one file, or all, from among more than a command line can name", async () => {
  const folder = Array.from({ length: 14 }, () => "d".repeat(250)).join("/");
  const modules = Array.from({ length: 650 }, (_, index) => `${folder}/${index}.js`);
  const repo = createRepo("repo", { "a.txt": "a\n" });
  writeFiles(repo, { "a.txt": "changed\n", ...Object.fromEntries(modules.map((path) => [path, ""])) });
  const paths = ["a.txt", ...modules];
  expect((await readCommitDiff(repo, paths))?.diff).toContain("+changed");
  await commitAll(repo, { message, paths });
  expect(committed(repo)).toEqual(["a.txt"]);
  await commitAll(repo, { message, paths, newFiles: modules });
  expect(git(repo, "status", "--porcelain")).toBe("");
});

test("what a hook formats, makes and adds leaves nothing to commit again, and other staged changes stay", async () => {
  const repo = createRepo("repo", { "a.js": "a\n", "b.js": "b\n", "c.js": "c\n", "gone.js": "x\n" });
  addHook(
    repo,
    "pre-commit",
    "for file in $(git diff --cached --name-only --diff-filter=ACM '*.js'); do tr a-z A-Z <$file >t && mv t $file; done\n" +
      "cp a.js bundle.txt; git add a.js new.js bundle.txt",
  );
  writeFiles(repo, { "a.js": "edited\n", "new.js": "new\n", "b.js": "staged\n", "c.js": "edited\n" });
  rmSync(join(repo, "gone.js"));
  git(repo, "add", "b.js");
  const paths = ["a.js", "new.js", "gone.js"];
  const status = await commitAll(repo, { message, paths, newFiles: ["new.js"] });
  expect(committed(repo)).toEqual(["a.js", "bundle.txt", "gone.js", "new.js"]);
  expect(git(repo, "show", "HEAD:a.js")).toBe("EDITED");
  expect(git(repo, "status", "--porcelain")).toBe("M  b.js\n M c.js");
  expect(status.dirtyTrackedFiles).toBe(2);
});

test("refused commits change nothing", async () => {
  const { repo, app } = changedProject();
  const head = git(repo, "rev-parse", "HEAD");
  git(repo, "clone", createRepo("inner"), "app/inner");
  const refusals: [object, string][] = [
    [{ message: " \n" }, "Commit message is required"],
    [{ message: "x".repeat(10_001) }, "must be 10000 characters or fewer"],
    [{ paths: [] }, "No files are selected"],
    [{ paths: ["lib/l.txt"] }, "must be inside the active workspace"],
    [{ paths: ["app/../lib/l.txt"] }, "must be inside the active workspace"],
    [{ paths: [join(app, "a.txt")] }, "must be inside the active workspace"],
    [{ paths: ["app/new.txt"] }, "No tracked changes"],
    [{ paths: ["app/x.log"], newFiles: ["app/x.log"] }, "app/x.log cannot be committed"],
    [{ paths: ["app/inner/"], newFiles: ["app/inner/"] }, "app/inner/ cannot be committed"],
    [{ paths: ["app"], newFiles: ["app/new.txt"] }, "app/new.txt cannot be committed"],
  ];
  for (const [options, text] of refusals)
    await expect(commitAll(app, { message, ...options })).rejects.toThrow(text);

  writeFiles(repo, { ".git/REVERT_HEAD": head });
  await expect(commitAll(app, { message })).rejects.toThrow("a Git revert is in progress");
  git(repo, "update-ref", "--no-deref", "HEAD", head);
  await expect(commitAll(app, { message })).rejects.toThrow("detached HEAD");
  await expect(commitAll(createRepo(), { message })).rejects.toThrow("Working tree is clean");
  expect(git(repo, "rev-parse", "HEAD")).toBe(head);
});

test.each([{}, { paths: ["app/a.txt", "app/new.txt"], newFiles: ["app/new.txt"] }])(
  "a refusing hook leaves the index exactly as it was (%j)",
  async (selection) => {
    const { repo, app } = changedProject();
    writeFiles(repo, { "app/planned.txt": "soon\n" });
    git(repo, "add", "--intent-to-add", "app/planned.txt");
    git(repo, "update-index", "--skip-worktree", "lib/l.txt");
    addHook(repo, "pre-commit", "echo not today >&2; exit 1");
    const before = git(repo, "status", "--porcelain") + git(repo, "ls-files", "-v", "--stage");

    await expect(commitAll(app, { message, ...selection })).rejects.toThrow("not today");
    expect(git(repo, "status", "--porcelain") + git(repo, "ls-files", "-v", "--stage")).toBe(before);
  },
);

test.each([
  [undefined, undefined],
  [["app/a.txt", "app/n1.txt", "app/new.txt"], ["app/new.txt"]],
  [["app/a.txt", "app/new.txt"], []],
])("the snapshot for %j is the diff of the commit that follows", async (paths, newFiles) => {
  const { repo, app } = changedProject();
  rmSync(join(app, "n1.txt"));
  const before = index(repo);
  const snapshot = await readCommitDiff(app, paths, newFiles);
  expect(await readCommitDiff(app, paths, newFiles)).toEqual(snapshot);
  expect(index(repo)).toEqual(before);

  await commitAll(app, { message, paths, newFiles });
  expect(snapshot?.diff.trimEnd()).toBe(
    git(repo, "diff", "--binary", "--full-index", "--no-renames", "HEAD~", "HEAD"),
  );
});

test("the snapshot follows the index on what is tracked", async () => {
  const { repo, app } = changedProject();
  writeFiles(app, { "dropped.txt": "staged, then deleted\n" });
  git(app, "add", "--force", "x.log", "dropped.txt");
  rmSync(join(app, "dropped.txt"));
  for (const paths of [["app/x.log", "app/dropped.txt"], ["app"]]) {
    const snapshot = await readCommitDiff(app, paths);
    await commitAll(app, { message, paths });
    expect(snapshot?.diff.trimEnd()).toBe(git(repo, "diff", "--full-index", "--no-renames", "HEAD~", "HEAD"));
  }
});

test("a first commit has a snapshot; a clean tree and a plain folder have none", async () => {
  const repo = createRepo("repo", {});
  writeFiles(repo, { "a.txt": "a\n" });
  expect((await readCommitDiff(repo, ["a.txt"], ["a.txt"]))?.diff).toContain("+a\n");
  await commitAll(repo, { message, paths: ["a.txt"], newFiles: ["a.txt"] });
  expect(await readCommitDiff(repo)).toBeNull();
  expect(await readCommitDiff(tempDir())).toBeNull();
});
