import { realpath } from "node:fs/promises";
import { refExists } from "@main/git/git-remotes";
import {
  createGitWorktree,
  deleteMergedBranch,
  removeFinishedWorktree,
  removeGitWorktree,
} from "@main/git/git-worktree";
import { describeGitFailure, GitCommandError } from "@main/git/run-git";
import { appLog } from "@main/log/app-log";
import { getGuiDataPath } from "@main/storage/app-data-paths";
import { isPathWithin } from "@shared/files/path-within";
import { type Translate, tEnglish } from "@shared/i18n/translate";
import { errorMessage } from "@shared/util/errors";
import type { WorkspaceRecord, WorkspaceRemovalResult } from "@shared/workspaces/workspace";

const MANAGED_WORKTREES_DIR = "worktrees";

/** Holds every worktree the application makes, and is the only place one may be reused from. */
export const managedWorktreesDir = () => getGuiDataPath(MANAGED_WORKTREES_DIR);

/** Judged by the physical place, so a link can't pass the user's own clone off as ours. False when missing. */
export async function isManagedWorktreePath(path: string): Promise<boolean> {
  try {
    return isPathWithin(await realpath(managedWorktreesDir()), await realpath(path));
  } catch {
    return false;
  }
}

/** Git can fail half-way, as when a checkout hook refuses; what it had made by then is taken back. */
export async function createManagedWorktree(
  sourceCwd: string,
  targetPath: string,
  branch: string,
): Promise<void> {
  const branchIsNew = !(await refExists(sourceCwd, `refs/heads/${branch}`));
  try {
    await createGitWorktree({ sourceCwd, targetPath, branch });
  } catch (error) {
    if (branchIsNew) await discardNewWorktree(sourceCwd, targetPath, branch);
    throw error;
  }
}

/** For one that nobody has worked in yet, so its branch goes too. */
export async function discardNewWorktree(sourceCwd: string, path: string, branch: string): Promise<void> {
  // Either may fail because git never got that far; the failure to report is the first one.
  await removeGitWorktree(sourceCwd, path).catch(() => {});
  await deleteMergedBranch(sourceCwd, branch).catch(() => {});
}

/** A git failure is worded anew, since the log wants English whatever the user reads. */
export function failureDetail(error: unknown, translate: Translate): string {
  if (!(error instanceof GitCommandError)) return errorMessage(error);
  return describeGitFailure(error.args, error.stdout, error.stderr, translate);
}

/** A checkout that holds work stays. So does the branch, either way. */
export async function releaseWorktree({
  managed,
  repoRoot,
  path,
}: WorkspaceRecord): Promise<WorkspaceRemovalResult> {
  if (managed === false || !repoRoot) return {};
  try {
    await removeFinishedWorktree(repoRoot, path);
    return { worktreeRemoved: true };
  } catch (error) {
    appLog.warn("workspaces", "Preserved managed worktree while closing tab", failureDetail(error, tEnglish));
    return { preservedWorktreePaths: [path] };
  }
}
