import { inspectGitRepository } from "@main/git/git-repository";
import {
  deleteMergedBranch,
  removeFinishedWorktree,
  removeGitWorktree,
  slugifyWorktreePart,
  worktreeTargetPath,
} from "@main/git/git-worktree";
import { appLog } from "@main/log/app-log";
import { t, tEnglish } from "@shared/i18n/translate";
import type { LinkedRepo, LinkedTaskMode } from "@shared/workspaces/linked-task";
import { type RepoSetMember, uniqueRepoName } from "@shared/workspaces/repo-set";
import { createManagedWorktree, failureDetail } from "../worktrees/managed-worktrees";
import { lacksChanges } from "../worktrees/source-folder";

interface CheckoutOptions {
  mode: LinkedTaskMode;
  taskId: string;
  branch: string;
  worktreesDir: string;
}

const warn = (message: string, error: unknown) =>
  appLog.warn("linked-task", message, failureDetail(error, tEnglish));

/** One member's checkout for a task that so far has the repositories `others`. */
export async function checkoutForLinkedTask(
  { name, role, sourcePath }: RepoSetMember,
  { mode, taskId, branch, worktreesDir }: CheckoutOptions,
  others: readonly LinkedRepo[],
): Promise<LinkedRepo> {
  const source = await inspectGitRepository(sourcePath);
  const member = { name, role, sourcePath, repoRoot: source.repoRoot, baseRef: source.head };
  if (mode === "inPlace") return { ...member, workPath: sourcePath, branch: source.branch, managed: false };

  // Different names can have one slug: all those without Latin letters do.
  const workPath = uniqueRepoName(
    worktreeTargetPath(worktreesDir, source.repoRoot, `${taskId}-${slugifyWorktreePart(name)}`),
    others.map((other) => other.workPath),
  );
  await createManagedWorktree(sourcePath, workPath, branch);
  const sourceWasDirty = lacksChanges(source.status);
  return {
    ...member,
    workPath,
    branch,
    managed: true,
    ...(sourceWasDirty && { sourceWasDirty }),
  };
}

/** All members or none. */
export async function checkoutLinkedTask(
  members: readonly RepoSetMember[],
  options: CheckoutOptions,
): Promise<LinkedRepo[]> {
  const repos: LinkedRepo[] = [];
  for (const member of members) {
    try {
      repos.push(await checkoutForLinkedTask(member, options, repos));
    } catch (cause) {
      await discardNewCheckouts(repos);
      const detail = failureDetail(cause, t);
      throw new Error(t("repoSets.errors.checkoutFailed", { name: member.name, detail }), { cause });
    }
  }
  return repos;
}

/** For checkouts nobody has worked in yet, so their branches go too. */
export async function discardNewCheckouts(repos: readonly LinkedRepo[]): Promise<void> {
  for (const { managed, branch, repoRoot, sourcePath, workPath } of repos) {
    if (!managed || !branch) continue;
    try {
      await removeGitWorktree(repoRoot, workPath);
      // The branch counts as merged only in the checkout it started from.
      await deleteMergedBranch(sourcePath, branch);
    } catch (error) {
      warn("Could not undo a worktree of a task that failed to start", error);
    }
  }
}

/** Removes the worktrees that hold no work and returns the paths of the others. Branches may hold work, so they stay. */
export async function removeLinkedTaskCheckouts(repos: readonly LinkedRepo[]): Promise<string[]> {
  const kept: string[] = [];
  for (const { repoRoot, workPath } of repos.filter((repo) => repo.managed)) {
    try {
      await removeFinishedWorktree(repoRoot, workPath);
    } catch (error) {
      kept.push(workPath);
      warn("Preserved a linked task worktree while closing its tab", error);
    }
  }
  return kept;
}
