import { realpath } from "node:fs/promises";
import { isAbsolute, resolve } from "node:path";
import { isAtOrBelow } from "@main/util/workspace-paths";
import { gitDiffArgs } from "@shared/git/git-diff";
import { t } from "@shared/i18n/translate";
import { physicalWorktreeRoot } from "./git-repository";
import { parsePorcelainZEntries } from "./porcelain";
import { LITERAL_PATHSPECS, outputFields, readGit } from "./run-git";

// A workspace can be one folder of a larger repository; its commits never take a sibling's files.

export interface CommittableSelection {
  worktreeRoot: string;
  /** What the commit records. */
  paths: string[];
  /** The untracked files among them. */
  newFiles: string[];
}

async function stagedPaths(cwd: string): Promise<string[]> {
  const [worktreeRoot, names] = await Promise.all([
    physicalWorktreeRoot(cwd),
    // As a rename, a file moved in from a sibling would hide that it is deleted there.
    readGit(gitDiffArgs("--cached", "--name-only", "-z", "--no-renames"), cwd),
  ]);
  return outputFields(names).map((name) => resolve(worktreeRoot, name));
}

/** For a commit of the whole workspace: it takes what is staged, or stages the tracked changes itself. */
export async function commitSelection(cwd: string): Promise<{ autoStage: boolean; workspaceRoot: string }> {
  const [workspaceRoot, staged] = await Promise.all([realpath(cwd), stagedPaths(cwd)]);
  if (!staged.every((path) => isAtOrBelow(workspaceRoot, path))) {
    throw new Error(t("errors.git.stagedOutsideWorkspace"));
  }
  return { autoStage: staged.length === 0, workspaceRoot };
}

async function resolveSelectedPaths(cwd: string, paths: readonly string[]) {
  if (paths.length === 0) throw new Error(t("errors.git.commitSelectionEmpty"));
  const [worktreeRoot, workspaceRoot] = await Promise.all([physicalWorktreeRoot(cwd), realpath(cwd)]);
  const isInside = (path: string) =>
    path !== "" && !isAbsolute(path) && isAtOrBelow(workspaceRoot, resolve(worktreeRoot, path));
  if (!paths.every(isInside)) throw new Error(t("errors.git.commitSelectionOutsideWorkspace"));
  return { worktreeRoot, workspaceRoot, paths: [...new Set(paths)] };
}

async function untrackedPaths(worktreeRoot: string, paths: string[], excludeIgnored: boolean) {
  const exclusion = excludeIgnored ? ["--exclude-standard"] : [];
  const args = [LITERAL_PATHSPECS, "ls-files", "--others", ...exclusion, "-z", "--", ...paths];
  return new Set(outputFields(await readGit(args, worktreeRoot)));
}

const RENAMES_ARGS = ["status", "--porcelain=v1", "-z", "--untracked-files=no", "--find-renames"];

/**
 * With where staged renames came from: a file that was edited after its move is listed under its new name alone, and
 * the commit would keep the old file too.
 */
async function withRenameSources(
  worktreeRoot: string,
  workspaceRoot: string,
  paths: string[],
): Promise<string[]> {
  const selected = new Set(paths);
  const sources = parsePorcelainZEntries(await readGit(RENAMES_ARGS, worktreeRoot)).flatMap(
    ({ index, path, originalPath }) =>
      index === "R" && originalPath && selected.has(path) ? [originalPath] : [],
  );
  const inWorkspace = sources.filter((path) => isAtOrBelow(workspaceRoot, resolve(worktreeRoot, path)));
  return [...new Set([...paths, ...inWorkspace])];
}

/** An untracked file reaches a commit only when the user chose it, even if the selection lists it. */
export async function resolveCommittablePaths(
  cwd: string,
  selectedPaths: readonly string[],
  chosenNewFiles: readonly string[] = [],
): Promise<CommittableSelection> {
  const { worktreeRoot, workspaceRoot, paths: listed } = await resolveSelectedPaths(cwd, selectedPaths);
  const paths = await withRenameSources(worktreeRoot, workspaceRoot, listed);
  const [untracked, addable] = await Promise.all([
    untrackedPaths(worktreeRoot, paths, false),
    untrackedPaths(worktreeRoot, paths, true),
  ]);
  const selected = new Set(paths);
  // A folder is listed only when it is a repository of its own, which would become a submodule without an address.
  const isNewFile = (path: string) => selected.has(path) && addable.has(path) && !path.endsWith("/");
  const refused = chosenNewFiles.find((path) => !isNewFile(path));
  if (refused !== undefined) throw new Error(t("errors.git.newFileNotCommittable", { path: refused }));

  const chosen = new Set(chosenNewFiles);
  return {
    worktreeRoot,
    paths: paths.filter((path) => chosen.has(path) || !untracked.has(path)),
    newFiles: paths.filter((path) => chosen.has(path)),
  };
}
