/*
 * Makes a tab on a git worktree of its own from a source tab. A task prompt is first matched
 * against existing worktrees, and a match is returned before anything is made. Otherwise the id
 * comes first, since branch and folder derive from it, then the checkout, and last the record,
 * which is thus added only once its checkout exists.
 */
import { gitConfig, remoteUrls } from "@main/git/git-remotes";
import { inspectGitRepository } from "@main/git/git-repository";
import { worktreeBranchName, worktreeTargetPath } from "@main/git/git-worktree";
import { extractGitHubPullRequestUrl } from "@main/git/github-address";
import { pathExists } from "@main/util/path-exists";
import { t } from "@shared/i18n/translate";
import type { WorkspaceRecord, WorkspaceTabOptions } from "@shared/workspaces/workspace";
import type { WorkspaceManager } from "../workspace-manager";
import { newWorkspaceId } from "../workspace-registry";
import { createManagedWorktree, discardNewWorktree, managedWorktreesDir } from "./managed-worktrees";
import { findRelatedWorktree } from "./related-worktree";
import { lacksChanges, originFields } from "./source-folder";

/** A tab on a branch and checkout of its own, or the one that already serves the task. It is not made active. */
export async function createWorktreeWorkspace(
  workspaces: WorkspaceManager,
  options: WorkspaceTabOptions,
): Promise<WorkspaceRecord> {
  const source = workspaces.registry.find(options.sourceWorkspaceId || workspaces.registry.activeId);
  if (!source) throw new Error(t("errors.workspace.noSourceForNewTab"));
  const sourcePath = source.path;
  if (!(await pathExists(sourcePath)))
    throw new Error(t("errors.workspace.sourceFolderMissing", { path: sourcePath }));
  const { repoRoot, head, status } = await inspectGitRepository(sourcePath);
  const origin = originFields(source, repoRoot);

  const taskPrompt = options.taskPrompt?.trim();
  // A missing or blank prompt skips the search, so such a call goes straight to a new worktree.
  if (taskPrompt) {
    const pullRequestUrl = extractGitHubPullRequestUrl(taskPrompt, remoteUrls(await gitConfig(sourcePath)));
    const task = { sourcePath, ...origin, taskPrompt, pullRequestUrl };
    const related = await findRelatedWorktree(workspaces, task);
    if (related) return related;
    // A prompt with a pull request of this repository ends here when nothing matched; it gets no
    // new branch.
    if (pullRequestUrl) throw new Error(t("errors.workspace.pullRequestNotCheckedOut"));
  }

  const id = newWorkspaceId();
  const name = options.name?.trim();
  // Without a name, a source called `api` gives a branch made from `api-tab` and the id, while the
  // tab reads `api · tab`.
  const branch = worktreeBranchName(name || `${source.name}-tab`, id);
  const path = worktreeTargetPath(managedWorktreesDir(), repoRoot, id);
  await createManagedWorktree(sourcePath, path, branch);
  const fields = {
    id,
    name: name || `${source.name} · tab`,
    path,
    kind: "worktree" as const,
    ...origin,
    branch,
    ...(head && { baseRef: head }),
    sourceWasDirty: lacksChanges(status),
    managed: true,
    ...(taskPrompt && { taskPrompt }),
  };
  // The checkout exists by now, so a failed registration takes it and its branch back.
  // `discardNewWorktree` swallows its own failures, which leaves the first error to the caller.
  return workspaces.addWorkspace(fields).catch(async (error) => {
    await discardNewWorktree(sourcePath, path, branch);
    throw error;
  });
}
