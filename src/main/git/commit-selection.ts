import { lstat, realpath } from "node:fs/promises";
import { isAbsolute, resolve } from "node:path";
import { isAtOrBelow } from "@main/util/workspace-paths";
import { gitDiffArgs } from "@shared/git/git-diff";
import { t } from "@shared/i18n/translate";
import { physicalWorktreeRoot } from "./git-repository";
import { PORCELAIN_Z_ARGS, type PorcelainEntry, parsePorcelainZEntries, UNTRACKED_STATUS } from "./porcelain";
import { outputFields, readGit } from "./run-git";

const CHANGES_ARGS = [...PORCELAIN_Z_ARGS, "--find-renames"];
const DELETED_STATUS = "D";
const RENAMED_STATUS = "R";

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

async function resolveSelection(cwd: string, selected: ReadonlySet<string>) {
  if (selected.size === 0) throw new Error(t("errors.git.commitSelectionEmpty"));
  const [worktreeRoot, workspaceRoot] = await Promise.all([physicalWorktreeRoot(cwd), realpath(cwd)]);
  const isInWorkspace = (path: string) =>
    path !== "" && !isAbsolute(path) && isAtOrBelow(workspaceRoot, resolve(worktreeRoot, path));
  if (![...selected].every(isInWorkspace)) throw new Error(t("errors.git.commitSelectionOutsideWorkspace"));
  return { worktreeRoot, isInWorkspace };
}

/** The path, and the folders that it lies in. */
function pathAndFolders(path: string): string[] {
  const found = [];
  for (let end = path.length; end > 0; end = path.lastIndexOf("/", end - 1)) found.push(path.slice(0, end));
  return found;
}

/** Also for a file below a selected folder. */
const isSelected = (path: string, selected: ReadonlySet<string>): boolean =>
  pathAndFolders(path).some((part) => selected.has(part));

function trackedPaths(
  { index, worktree, path, originalPath }: PorcelainEntry,
  selected: ReadonlySet<string>,
): string[] {
  const source = (index + worktree).includes(RENAMED_STATUS) ? originalPath : null;
  const takesPath = isSelected(path, selected);
  // A file that was edited after its move is listed under its new name alone, and the commit would keep the old one too.
  const takesSource = source && (isSelected(source, selected) || (takesPath && index === RENAMED_STATUS));
  return [...(takesPath ? [path] : []), ...(takesSource ? [source] : [])];
}

/** Removed from the index alone, a file is untracked, also if git ignores it. Named to a commit, it would come back. */
async function listUntrackedAgain(worktreeRoot: string, changes: PorcelainEntry[]): Promise<string[]> {
  const removed = changes.filter(({ index }) => index === DELETED_STATUS);
  const found = await Promise.all(
    removed.map(({ path }) => lstat(resolve(worktreeRoot, path)).catch(() => null)),
  );
  return removed.flatMap(({ path }, at) => (found[at]?.isDirectory() === false ? [path] : []));
}

/**
 * An untracked file reaches a commit only when the user chose it, even if the selection lists it. There may be more of
 * them than a command line can name, so git tells all that has changed, and is never asked about the selected files.
 */
export async function resolveCommittablePaths(
  cwd: string,
  selectedPaths: readonly string[],
  chosenNewFiles: readonly string[] = [],
): Promise<CommittableSelection> {
  const selected = new Set(selectedPaths);
  const { worktreeRoot, isInWorkspace } = await resolveSelection(cwd, selected);
  const changes = parsePorcelainZEntries(await readGit(CHANGES_ARGS, worktreeRoot, { workspace: cwd }));
  const newFiles = new Set(changes.flatMap(({ index, path }) => (index === UNTRACKED_STATUS ? [path] : [])));
  // A folder is listed only when it is a repository of its own, which would become a submodule without an address.
  const isNewFile = (path: string) => selected.has(path) && newFiles.has(path) && !path.endsWith("/");
  const refused = chosenNewFiles.find((path) => !isNewFile(path));
  if (refused !== undefined) throw new Error(t("errors.git.newFileNotCommittable", { path: refused }));

  const chosen = [...new Set(chosenNewFiles)];
  const untracked = new Set([...newFiles, ...(await listUntrackedAgain(worktreeRoot, changes))]);
  // Where a file became a folder, what is new in it takes its place. Git would refuse to be given the folder, too.
  const replaced = new Set(chosen.flatMap(pathAndFolders));
  const tracked = changes
    .flatMap((change) => trackedPaths(change, selected))
    .filter((path) => !untracked.has(path) && !replaced.has(path) && isInWorkspace(path));
  return { worktreeRoot, paths: [...new Set([...tracked, ...chosen])], newFiles: chosen };
}
