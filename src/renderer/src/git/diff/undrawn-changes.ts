// A diff draws neither a conflict, nor what is staged, nor what lies outside the folder.
import { workspaceRelativeGitPath } from "@renderer/util/workspace-path";
import type { GitFileStatus, GitFileStatusMap } from "@shared/files/types";

const UNCHANGED = " ";
const BOTH_ADDED_OR_DELETED = ["AA", "DD"];

function isConflicted({ index, worktree }: GitFileStatus): boolean {
  const code = index + worktree;
  return code.includes("U") || BOTH_ADDED_OR_DELETED.includes(code);
}

/** From the repository root, also outside the folder: each one holds up the whole merge. */
export function conflictedPaths(gitFiles: GitFileStatusMap): string[] {
  return Object.keys(gitFiles).filter((path) => gitFiles[path] && isConflicted(gitFiles[path]));
}

/** Why a diff of unstaged changes is empty. */
export function emptyDiffReason(gitFiles: GitFileStatusMap, gitPrefix: string) {
  const changed = Object.entries(gitFiles);
  if (changed.length === 0) return "diff.workingTreeClean";
  const others = changed.filter(([, status]) => !isConflicted(status));
  const hasConflicts = others.length < changed.length;
  const here = others.filter(([path]) => workspaceRelativeGitPath(path, gitPrefix) !== null);
  if (here.length === 0) return hasConflicts ? "diff.onlyConflicts" : "diff.changesElsewhere";
  if (here.some(([, { worktree }]) => worktree !== UNCHANGED)) return "diff.notDrawn";
  return hasConflicts ? "diff.othersStaged" : "diff.allStaged";
}
