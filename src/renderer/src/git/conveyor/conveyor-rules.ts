// What the git bar offers, and when.
import { workspaceRelativeGitPath } from "@renderer/util/workspace-path";
import type { GitFileStatus, GitFileStatusMap } from "@shared/files/types";
import type { GitConveyorStatus } from "@shared/git/types";
import { t } from "@shared/i18n/translate";
import { shallow } from "zustand/shallow";
import { conflictedPaths } from "../diff/undrawn-changes";

const UNCHANGED_STATUS = " ";
const UNTRACKED_STATUS = "?";
const IGNORED_STATUS = "!";
/** The one code host whose remotes the host recognises. */
const GITHUB_WEB_ORIGIN = "https://github.com";

/** Absent when the commit follows the index. */
type Selection = { paths: string[] } | undefined;

type PublishAction = "commitPush" | "push" | "pushBlocked" | null;

/** An untracked file goes into a commit only when the user chooses it. */
function isCommittable(entry: GitFileStatus | undefined): boolean {
  if (!entry) return false;
  return entry.isStaged || ![UNCHANGED_STATUS, UNTRACKED_STATUS, IGNORED_STATUS].includes(entry.worktree);
}

// A file may well be named "constructor".
const entryOf = (files: GitFileStatusMap, path: string) =>
  Object.hasOwn(files, path) ? files[path] : undefined;

export const isStaged = (files: GitFileStatusMap, path: string) => entryOf(files, path)?.isStaged === true;

export function listsSame(files: GitFileStatusMap, others: GitFileStatusMap): boolean {
  const paths = Object.keys(files);
  return (
    paths.length === Object.keys(others).length &&
    paths.every((path) => shallow(entryOf(files, path), entryOf(others, path)))
  );
}

export function hasCommittableChanges(files: GitFileStatusMap, selection: Selection): boolean {
  return (selection?.paths ?? Object.keys(files)).some((path) => isCommittable(entryOf(files, path)));
}

function isNew(files: GitFileStatusMap, path: string): boolean {
  const entry = entryOf(files, path);
  return entry?.index === UNTRACKED_STATUS && entry.worktree === UNTRACKED_STATUS;
}

export function selectionNewFiles(files: GitFileStatusMap, selection: Selection): string[] {
  return (selection?.paths ?? []).filter((path) => isNew(files, path));
}

/** The new files of the workspace folder that a view of the session's changes doesn't show. */
export function newFilesUnseen(files: GitFileStatusMap, paths: string[], gitPrefix: string): string[] {
  const shown = new Set(paths);
  return Object.keys(files).filter(
    (path) => isNew(files, path) && !shown.has(path) && workspaceRelativeGitPath(path, gitPrefix) !== null,
  );
}

/** What is staged in the workspace folder, but not in a commit of these paths. Those in conflict are named already. */
export function stagedLeftOut(files: GitFileStatusMap, paths: string[], gitPrefix: string): string[] {
  const known = new Set([...paths, ...conflictedPaths(files)]);
  return Object.keys(files).filter(
    (path) => isStaged(files, path) && !known.has(path) && workspaceRelativeGitPath(path, gitPrefix) !== null,
  );
}

/** A commit by path records the working tree, so from the staged view it would take changes that nobody saw. */
export function unseenChangesBlocker(files: GitFileStatusMap, stagedPaths: string[]): string | null {
  const unseen = stagedPaths.filter(
    (path) => (entryOf(files, path)?.worktree ?? UNCHANGED_STATUS) !== UNCHANGED_STATUS,
  );
  return unseen.length > 0 ? t("conveyor.errors.unseenChanges", { files: unseen.join("\n") }) : null;
}

export function gitPublishAction(
  files: GitFileStatusMap,
  status: GitConveyorStatus | null,
  selection: Selection,
): PublishAction {
  if (hasCommittableChanges(files, selection)) return "commitPush";
  if (!status?.branch || !status.head) return null;
  if (status.ahead === 0 && status.hasUpstream) return null;
  return status.dirtyTrackedFiles > 0 ? "pushBlocked" : "push";
}

/**
 * What holds up a push or a pull request although the view shows nothing to commit. `files` must be as old as the
 * selection, or a change that the view is about to show would be named as hidden.
 */
export function changesInTheWay(
  files: GitFileStatusMap,
  status: GitConveyorStatus | null,
  selection: Selection,
): string | null {
  const action = gitPublishAction(files, status, selection);
  const waitsForPullRequest =
    action === null &&
    status &&
    !status.openPullRequest &&
    !pullRequestBlocker({ ...status, dirtyTrackedFiles: 0 });
  if (action !== "pushBlocked" && !waitsForPullRequest) return null;
  // Those in conflict are named already.
  const conflicted = new Set(conflictedPaths(files));
  const paths = Object.keys(files).filter(
    (path) => isCommittable(entryOf(files, path)) && !conflicted.has(path),
  );
  return paths.length > 0 ? t("conveyor.errors.changesInTheWay", { files: paths.join("\n") }) : null;
}

export function commitButtons(action: PublishAction, newFileCount: number) {
  return {
    commit: action === "commitPush" || newFileCount > 0,
    commitPush: action === "commitPush" || (newFileCount > 0 && action === null),
  };
}

export function commitDialogHasContent(dialog: {
  hasTrackedChanges: boolean;
  chosenNewFiles: string[];
}): boolean {
  return dialog.hasTrackedChanges || dialog.chosenNewFiles.length > 0;
}

/** Why no pull request can be opened yet. */
export function pullRequestBlocker(status: GitConveyorStatus | null): string | null {
  if (!status?.branch) return t("conveyor.errors.branchRequired");
  const base = status.baseBranch;
  if (status.branch === base) return t("conveyor.errors.prOnBaseBranch", { base });
  if (status.dirtyTrackedFiles !== 0) return t("conveyor.errors.commitBeforePr");
  if (status.aheadOfBase === 0) return t("conveyor.errors.prNothingToMerge", { base });
  if (status.ahead > 0 || !status.hasUpstream) return t("conveyor.errors.pushBeforePr");
  if (!status.pullRequestRepo) return t("conveyor.errors.prNeedsGitHub");
  return base ? null : t("conveyor.errors.prBaseMissing");
}

export function pullRequestRepositoryUrl(status: GitConveyorStatus | null): string | null {
  return status?.pullRequestRepo ? `${GITHUB_WEB_ORIGIN}/${status.pullRequestRepo}` : null;
}

type StatusError = { message: string; dismissed: boolean } | null;
type StatusErrorAction = { type: "failed"; message: string } | { type: "recovered" | "dismiss" };

/** The status is polled: the same failure, once dismissed, stays dismissed. */
export function gitStatusErrorReducer(state: StatusError, action: StatusErrorAction): StatusError {
  if (action.type === "failed")
    return state?.message === action.message ? state : { message: action.message, dismissed: false };
  return action.type === "dismiss" && state ? { ...state, dismissed: true } : null;
}
