import { readFile, readlink } from "node:fs/promises";
import { join } from "node:path";
import { gitDiffArgs } from "@shared/git/git-diff";
import { quoteGitPath, workspaceRelativeGitPath } from "@shared/git/git-path";
import { mapWithConcurrency } from "@shared/util/concurrency";
import { emptyOutsideRepository, runBoundedGit } from "./bounded-git";
import { PORCELAIN_Z_ARGS, parsePorcelainZ } from "./porcelain";
import { LITERAL_PATHSPECS } from "./run-git";
import { askGitPrefix } from "./workspace-status";

const FILE_MODE = "100644";
const LINK_MODE = "120000";
const FILES_READ_AT_ONCE = 8;

export function buildNewFileDiff(path: string, content: string, mode = FILE_MODE): string {
  const newSide = quoteGitPath(`b/${path}`);
  const header = `diff --git ${quoteGitPath(`a/${path}`)} ${newSide}\nnew file mode ${mode}\nindex 0000000..0000000\n`;
  if (content === "") return header;
  const endsWithLineFeed = content.endsWith("\n");
  const lines = (endsWithLineFeed ? content.slice(0, -1) : content).split("\n");
  const hunk = `--- /dev/null\n+++ ${newSide}\n@@ -0,0 +1,${lines.length} @@\n+${lines.join("\n+")}\n`;
  return header + hunk + (endsWithLineFeed ? "" : "\\ No newline at end of file\n");
}

/** A link shows where it points, as in git's own diffs, and never the file there, which may lie outside. */
async function readNewFileDiff(path: string, file: string): Promise<string> {
  const target = await readlink(file).catch(() => null);
  return target === null
    ? buildNewFileDiff(path, await readFile(file, "utf8"))
    : buildNewFileDiff(path, target, LINK_MODE);
}

async function untrackedPatches(cwd: string, filePath?: string): Promise<string[]> {
  const [status, prefix] = await Promise.all([runBoundedGit(PORCELAIN_Z_ARGS, cwd), askGitPrefix(cwd)]);
  const files = parsePorcelainZ(status)
    .untracked.map((path) => ({ path, relativePath: workspaceRelativeGitPath(path, prefix) }))
    .filter(
      ({ relativePath }) => !relativePath.startsWith("../") && (!filePath || relativePath === filePath),
    );
  return mapWithConcurrency(files, FILES_READ_AT_ONCE, ({ path, relativePath }) =>
    readNewFileDiff(path, join(cwd, relativePath)).catch(() => ""),
  );
}

function runDiff(cwd: string, option: string, filePath?: string): Promise<string> {
  return runBoundedGit([LITERAL_PATHSPECS, ...gitDiffArgs(option, "--", filePath || ".")], cwd);
}

/** Unstaged changes and untracked files, without text conversion, so that every patch can be reversed. */
export function readWorkingDiff(cwd: string, filePath?: string): Promise<string> {
  const diff = Promise.all([runDiff(cwd, "--no-textconv", filePath), untrackedPatches(cwd, filePath)]).then(
    (parts) => parts.flat().filter(Boolean).join("\n"),
  );
  return emptyOutsideRepository(cwd, "diff", diff);
}

export function readStagedDiff(cwd: string, filePath?: string): Promise<string> {
  return emptyOutsideRepository(cwd, "staged diff", runDiff(cwd, "--cached", filePath));
}
