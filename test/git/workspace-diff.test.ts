/*
 * Tries FileService on real repositories, both reading status and diffs and discarding changes.
 * The discard tests share one path: change files, read the diff, split it into patches, hand these
 * to `discardFileDiff`, then look at the files or at git's own status. Patches must be read after
 * the change they are to undo and before anything else touches the file, because a discard refuses
 * those that no longer match.
 */
import { chmodSync, existsSync, readFileSync, rmSync, symlinkSync, truncateSync } from "node:fs";
import { delimiter, join } from "node:path";
import { FileService } from "@main/files/file-service";
import { appLog } from "@main/log/app-log";
import { gitDiffPaths, splitGitDiff } from "@shared/git/git-diff";
import { commitFiles, createRepo, git, writeFiles } from "@test/support/git";
import { tempDir } from "@test/support/sandbox";
import { setEnv } from "@test/support/stand-ins";
import { expect, test, vi } from "vitest";

/**
 * A patch whose paths can't be read gives undefined, and so shows up in a comparison instead of
 * vanishing.
 */
const pathsOf = (diff: string) => splitGitDiff(diff).map((patch) => gitDiffPaths(patch)?.newPath);
const patchesOf = async (files: FileService, path?: string) => splitGitDiff(await files.getFileDiff(path));

function askEverything(folder: string) {
  const files = new FileService(folder);
  return Promise.all([
    files.getGitStatus(),
    files.getGitBranch(),
    files.getGitPrefix(),
    files.getFileDiff(),
    files.getStagedDiff(),
  ]);
}

test("outside a repository, and without git, every answer is empty", async () => {
  expect(await askEverything(tempDir())).toEqual([{}, null, "", "", ""]);
  const repo = createRepo();
  // The repository is made first, since the test needs git for that; an empty folder as PATH then
  // hides the program.
  setEnv({ PATH: tempDir() });
  expect(await askEverything(repo)).toEqual([{}, null, "", "", ""]);
});

test("a broken repository is reported every time and logged once", async () => {
  const repo = createRepo();
  writeFiles(repo, { ".git/index": "x".repeat(100) });
  const warn = vi.spyOn(appLog, "warn");
  // Two services for the same folder share one log entry, so the memory of what was logged can't
  // belong to a single instance.
  for (const files of [new FileService(repo), new FileService(repo)]) {
    await expect(files.getGitStatus()).rejects.toThrow(/^git status failed: error: bad signature \w+$/);
  }
  expect(warn).toHaveBeenCalledOnce();
});

test("in a subfolder the status covers the repository and the diffs the folder, under the same names", async () => {
  const repo = createRepo("repo", {
    "app/n[1].txt": "1\n",
    "app/n1.txt": "1\n",
    "app/old.txt": "moved\n",
    "lib/l.txt": "1\n",
  });
  // Left in force, the first setting would drop `app/` from the names and the second the `a/` and
  // `b/` before them.
  for (const setting of ["diff.relative", "diff.noprefix", "color.ui"]) git(repo, "config", setting, "true");
  // The computed key makes `__proto__` a property like any other, which a plain key in an object
  // literal would not.
  writeFiles(repo, {
    "app/n[1].txt": "2\n",
    "app/n1.txt": "2\n",
    "app/é\t.txt": "new",
    "lib/l.txt": "2\n",
    ["__proto__"]: "",
  });
  git(repo, "mv", "app/old.txt", "app/moved.txt");
  const files = new FileService(join(repo, "app"));

  const status = await files.getGitStatus();
  // The status must also keep `__proto__` as a key of its own. Tracked files come before untracked
  // ones, and lib is included though the service was opened on app.
  expect(Object.keys(status)).toEqual([
    "app/moved.txt",
    "app/n1.txt",
    "app/n[1].txt",
    "lib/l.txt",
    "__proto__",
    "app/é\t.txt",
  ]);
  expect(status["app/moved.txt"]).toEqual({ index: "R", worktree: " ", isStaged: true });
  expect(status["app/é\t.txt"]).toEqual({ index: "?", worktree: "?", isStaged: false });
  expect(await files.getGitPrefix()).toBe("app/");
  expect(pathsOf(await files.getFileDiff())).toEqual(["app/n1.txt", "app/n[1].txt", "app/é\t.txt"]);
  // Read as a pattern, `n[1].txt` would match n1.txt; it has to be taken literally. The path given
  // is relative to app, while the one in the patch counts from the root.
  expect(pathsOf(await files.getFileDiff("n[1].txt"))).toEqual(["app/n[1].txt"]);
  expect(pathsOf(await files.getStagedDiff())).toEqual(["app/moved.txt"]);
});

test("discarding undoes edits, deletions and new files, and keeps what is staged", async () => {
  const repo = createRepo("repo", { "app/edited.txt": "1\n", "app/gone.txt": "1\n" });
  writeFiles(repo, { "app/edited.txt": "staged\n" });
  git(repo, "add", ".");
  // These make unusual patches: an empty file has no lines to show, one has mixed line ends, and
  // one lacks the final line break.
  writeFiles(repo, {
    "app/edited.txt": "3\n",
    "app/empty": "",
    "app/a b.txt": "crlf\r\n\n",
    "app/é.txt": "no end",
  });
  rmSync(join(repo, "app/gone.txt"));
  const files = new FileService(join(repo, "app"));

  await files.discardFileDiff(await patchesOf(files));
  // M in the first column alone means that edited.txt is back at its staged text, not at the
  // committed one.
  expect(git(repo, "status", "--porcelain")).toBe("M  app/edited.txt");
});

test("a discarded change leaves nothing changed where git converts the line ends, and what is only announced stays so", async () => {
  // With this attribute git stores 1\r\n as 1\n, so the text in a patch and the bytes in the
  // folder can differ in their line ends.
  const repo = createRepo("repo", { ".gitattributes": "* text=auto\n" });
  commitFiles(repo, { "edited.txt": "1\r\n2\r\n", "gone.txt": "1\r\n" });
  writeFiles(repo, { "edited.txt": "1\r\ntwo\r\n", "announced.txt": "1\r\n" });
  rmSync(join(repo, "gone.txt"));
  // This enters the name in the index without its content, so the file appears in the working diff
  // as new. The discard removes the file but not the entry, which git then reports as ` D`.
  git(repo, "add", "--intent-to-add", "announced.txt");
  const files = new FileService(repo);
  await files.discardFileDiff(await patchesOf(files));
  expect(git(repo, "status", "--porcelain")).toBe(" D announced.txt");
});

test("stale, doubled and overlapping discards are refused", async () => {
  const repo = createRepo("repo", { "a.txt": "1\n", "b.txt": "1\n" });
  writeFiles(repo, { "a.txt": "2\n", "b.txt": "2\n" });
  const files = new FileService(repo);
  const [a, b] = await patchesOf(files);
  writeFiles(repo, { "b.txt": "3\n" });

  // No patch at all, the same one twice, and a current one beside a stale one. The last shows that
  // a single stale patch stops the whole list, as a.txt keeps its 2.
  for (const patches of [[], [a!, a!], [a!, b!]])
    await expect(files.discardFileDiff(patches)).rejects.toThrow("no longer current");
  expect(readFileSync(join(repo, "a.txt"), "utf8")).toBe("2\n");
  // Not awaited, so that the second call arrives while this one is at work; it is awaited at the
  // end so that it finishes within the test.
  const first = files.discardFileDiff([a!]);
  await expect(files.discardFileDiff([a!])).rejects.toThrow("already running");
  await first;
});

test("when one patch doesn't apply, since its file has just been written, none does", async () => {
  const repo = createRepo();
  writeFiles(repo, { "fine.txt": "text\n", "late.txt": "text\n" });
  const files = new FileService(repo);
  const patches = await patchesOf(files);
  const bin = tempDir("bin");
  // The write happens at the moment git is called to apply, too late for a check made beforehand.
  // The wrapper then calls the real git through the old PATH, as it would otherwise find itself
  // again.
  const writer = `[ "$1" = apply ] && echo more >> late.txt`;
  writeFiles(bin, { git: `#!/bin/sh\n${writer}\nPATH="${process.env.PATH}" exec git "$@"\n` });
  chmodSync(join(bin, "git"), 0o755);
  setEnv({ PATH: bin + delimiter + process.env.PATH });
  await expect(files.discardFileDiff(patches)).rejects.toThrow("Git could not discard");
  // Discarding a new file means removing it, so its presence shows that the patch that did fit was
  // held back too.
  expect(existsSync(join(repo, "fine.txt"))).toBe(true);
});

test("an untracked link shows where it points, not what is there; links and binaries can't be discarded", async () => {
  const repo = createRepo();
  const outside = tempDir();
  writeFiles(outside, { key: "private key" });
  // For git the content of a link is the path it points to. Following it would bring a file from
  // outside the repository into the diff.
  symlinkSync(join(outside, "key"), join(repo, "link"));
  writeFiles(repo, { "image.bin": "\0\0" });
  const files = new FileService(repo);

  expect(await files.getFileDiff()).not.toContain("private key");
  for (const name of ["link", "image.bin"]) {
    await expect(files.discardFileDiff(await patchesOf(files, name))).rejects.toThrow(
      "cannot be discarded here",
    );
  }
});

test("a discard puts back every byte of files that aren't UTF-8, though the user's git shows no context", async () => {
  // Here \xe9 is one byte and not valid UTF-8. Decoding it as such would put a replacement
  // character in its place, from which the byte can't be regained.
  const latin1 = (text: string) => Buffer.from(text, "latin1");
  const original = { "edited.txt": latin1("un\ncaf\xe9\ntrois\n"), "gone.txt": latin1("\xe0 bient\xf4t") };
  const repo = createRepo("repo", { ...original, "plain.txt": "1\n2\n3\n" });
  // Hunks without context are refused by `git apply` unless it is told to accept them, so this
  // setting could break a discard.
  git(repo, "config", "diff.context", "0");
  writeFiles(repo, {
    "edited.txt": latin1("un\nth\xe9\ntrois\n"),
    "new.txt": latin1("\xe9t\xe9"),
    "plain.txt": "1\ntwo\n3\n",
  });
  rmSync(join(repo, "gone.txt"));
  const files = new FileService(repo);
  await files.discardFileDiff(await patchesOf(files));
  expect(git(repo, "status", "--porcelain")).toBe("");
  for (const [name, bytes] of Object.entries(original))
    expect(readFileSync(join(repo, name)).equals(bytes), name).toBe(true);
});

test("a long new file has the lines that git would show, with every character whole", async () => {
  const repo = createRepo();
  // A line takes 3 + 3 + 1 + 4 + 1 = 12 bytes, the file 360,000. A reader that works in pieces can
  // cut a character: 65,536 bytes end 4 bytes into a line, inside 好.
  writeFiles(repo, { "long.txt": "你好 🌍\n".repeat(30_000) });
  // Compares from the first hunk on, leaving out the header lines before it.
  const hunkOf = (patch: string) => patch.slice(patch.indexOf("@@")).trimEnd();
  const ours = await new FileService(repo).getFileDiff();
  git(repo, "add", "long.txt");
  expect(hunkOf(ours) === hunkOf(git(repo, "diff", "--cached"))).toBe(true);
});

test("huge new files are listed without being read", async () => {
  const repo = createRepo();
  writeFiles(repo, { "dump.db": "", "notes.txt": "small\n" });
  // Lengthens the empty file to 60 million bytes, which read as zeros, without writing them out.
  truncateSync(join(repo, "dump.db"), 60_000_000);
  const diff = await new FileService(repo).getFileDiff();
  expect(diff.length).toBeLessThan(1000);
  expect(pathsOf(diff)).toEqual(["dump.db", "notes.txt"]);
  expect(diff).toContain("Binary files /dev/null and b/dump.db differ");
  expect(diff).toContain("+small\n");
});

test("a file that git lists under a name like .git is not discarded", async () => {
  const repo = createRepo();
  // Where case is ignored, .GIT is .git. Where a backslash separates folders, the second name
  // climbs out of a and the third lies inside a .git folder.
  const names = [".GIT/config", "a\\..\\b", "c\\.git\\d"];
  writeFiles(repo, Object.fromEntries(names.map((name) => [name, "text\n"])));
  const files = new FileService(repo);
  const patches = await patchesOf(files);
  expect(patches).toHaveLength(names.length);
  // One patch at a time, so that each name has to be refused on its own account.
  for (const patch of patches)
    await expect(files.discardFileDiff([patch])).rejects.toThrow("cannot be discarded here");
});

test("a discard puts nothing back through a link that leads out of the workspace", async () => {
  const repo = createRepo("repo", { "app/lib/a.txt": "1\n", "sibling/b.txt": "1\n" });
  rmSync(join(repo, "app/lib"), { recursive: true });
  // The target counts from app, so lib now leads to the sibling folder: inside the repository but
  // outside the workspace. Git sees lib/a.txt as deleted, and putting it back through the link
  // would create sibling/a.txt.
  symlinkSync("../sibling", join(repo, "app/lib"));
  const files = new FileService(join(repo, "app"));
  await expect(files.discardFileDiff(await patchesOf(files, "lib/a.txt"))).rejects.toThrow(
    "Refusing to write outside the active workspace",
  );
});
