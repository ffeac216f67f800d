import { join } from "node:path";
import { gitDiffArgs } from "@shared/git/git-diff";
import { workspaceRelativeGitPath } from "@shared/git/git-path";
import { emptyOutsideRepository, runBoundedGit } from "./bounded-git";
import { readNewFileDiffs } from "./new-file-diff";
import { PORCELAIN_Z_ARGS, parsePorcelainZ } from "./porcelain";
import { LITERAL_PATHSPECS } from "./run-git";
import { askGitPrefix } from "./workspace-status";

interface DiffRequest {
  /** The whole workspace folder by default. */
  filePath?: string;
  encoding?: BufferEncoding;
}

async function getUntrackedFileDiff(cwd: string, { filePath, encoding }: DiffRequest): Promise<string[]> {
  const [status, prefix] = await Promise.all([runBoundedGit(PORCELAIN_Z_ARGS, cwd), askGitPrefix(cwd)]);
  const files = parsePorcelainZ(status).untracked.flatMap((path) => {
    const relativePath = workspaceRelativeGitPath(path, prefix);
    const isWanted = !relativePath.startsWith("../") && (!filePath || relativePath === filePath);
    return isWanted ? [{ path, absolutePath: join(cwd, relativePath) }] : [];
  });
  return readNewFileDiffs(files, encoding);
}

/** Without text conversion: that is a program of the repository's choice, and its patches can't be reversed. */
function runDiff(cwd: string, { filePath, encoding }: DiffRequest, ...options: string[]): Promise<string> {
  const args = gitDiffArgs(...options, "--no-textconv", "--", filePath || ".");
  return runBoundedGit([LITERAL_PATHSPECS, ...args], cwd, { encoding });
}

/** Unstaged changes and untracked files. */
export function readWorkingDiff(cwd: string, request: DiffRequest = {}): Promise<string> {
  const diff = Promise.all([runDiff(cwd, request), getUntrackedFileDiff(cwd, request)]).then((parts) =>
    parts.flat().filter(Boolean).join("\n"),
  );
  return emptyOutsideRepository(cwd, "diff", diff);
}

export function readStagedDiff(cwd: string, filePath?: string): Promise<string> {
  return emptyOutsideRepository(cwd, "staged diff", runDiff(cwd, { filePath }, "--cached"));
}
