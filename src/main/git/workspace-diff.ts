import { join } from "node:path";
import { gitDiffArgs } from "@shared/git/git-diff";
import { workspaceRelativeGitPath } from "@shared/git/git-path";
import { emptyOutsideRepository, runBoundedGit } from "./bounded-git";
import { readNewFileDiffs } from "./new-file-diff";
import { PORCELAIN_Z_ARGS, parsePorcelainZ } from "./porcelain";
import { LITERAL_PATHSPECS } from "./run-git";
import { askGitPrefix } from "./workspace-status";

async function getUntrackedFileDiff(cwd: string, filePath?: string): Promise<string> {
  const [status, prefix] = await Promise.all([runBoundedGit(PORCELAIN_Z_ARGS, cwd), askGitPrefix(cwd)]);
  const files = parsePorcelainZ(status).untracked.flatMap((path) => {
    const relativePath = workspaceRelativeGitPath(path, prefix);
    const isWanted = !relativePath.startsWith("../") && (!filePath || relativePath === filePath);
    return isWanted ? [{ path, absolutePath: join(cwd, relativePath) }] : [];
  });
  return (await readNewFileDiffs(files)).join("\n");
}

function runDiff(cwd: string, option: string, filePath?: string): Promise<string> {
  return runBoundedGit([LITERAL_PATHSPECS, ...gitDiffArgs(option, "--", filePath || ".")], cwd);
}

/** Unstaged changes and untracked files, without text conversion, so that every patch can be reversed. */
export function readWorkingDiff(cwd: string, filePath?: string): Promise<string> {
  const diff = Promise.all([
    runDiff(cwd, "--no-textconv", filePath),
    getUntrackedFileDiff(cwd, filePath),
  ]).then((parts) => parts.filter(Boolean).join("\n"));
  return emptyOutsideRepository(cwd, "diff", diff);
}

export function readStagedDiff(cwd: string, filePath?: string): Promise<string> {
  return emptyOutsideRepository(cwd, "staged diff", runDiff(cwd, "--cached", filePath));
}
