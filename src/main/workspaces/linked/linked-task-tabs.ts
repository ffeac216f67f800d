import { inspectGitRepository } from "@main/git/git-repository";
import { worktreeBranchName } from "@main/git/git-worktree";
import { WHOLE_TREE_CHANGE } from "@shared/files/types";
import { t } from "@shared/i18n/translate";
import { createKeyedQueue } from "@shared/util/serial-queue";
import type { LinkedRepo, LinkedTaskOptions } from "@shared/workspaces/linked-task";
import { type RepoSet, uniqueRepoName } from "@shared/workspaces/repo-set";
import type { WorkspaceRecord, WorkspaceRemovalResult } from "@shared/workspaces/workspace";
import type { WorkspaceFiles } from "../workspace-files";
import { type NewWorkspace, newWorkspaceId, type WorkspaceRegistry } from "../workspace-registry";
import { managedWorktreesDir } from "../worktrees/managed-worktrees";
import { readLinkedRepoStatuses } from "./linked-task-status";
import {
  checkoutForLinkedTask,
  checkoutLinkedTask,
  discardNewCheckouts,
  removeLinkedTaskCheckouts,
} from "./linked-worktrees";
import { deleteRepoMap, writeRepoMap } from "./repo-map";
import { folderKey, inspectRepoFolder, validateRepoSetDraft } from "./repo-set-drafts";

function mainRepo(repos: readonly LinkedRepo[]): LinkedRepo {
  const main = repos.find((repo) => repo.role === "main");
  if (!main) throw new Error(t("repoSets.errors.oneMainRepository"));
  return main;
}

async function discardAndFail(checkouts: readonly LinkedRepo[], error: unknown): Promise<never> {
  await discardNewCheckouts(checkouts);
  throw error;
}

/** The workspaces among which these stand. */
interface Workspaces {
  readonly registry: WorkspaceRegistry;
  readonly files: WorkspaceFiles;
  addWorkspace(fields: NewWorkspace): Promise<WorkspaceRecord>;
}

/** The workspaces that are one task in several repositories. */
export class LinkedTaskTabs {
  /** Per task, the repository its panels show; forgotten at quit. */
  private readonly focusedRepoByWorkspace = new Map<string, string>();
  /** Per task, its checkouts are added and released one change at a time. */
  private readonly checkoutChanges = createKeyedQueue();

  constructor(private readonly workspaces: Workspaces) {}

  /** The new tab is not made active. */
  async createLinkedTaskWorkspace(
    set: RepoSet,
    { mode, name: requestedName }: Omit<LinkedTaskOptions, "setId">,
  ): Promise<WorkspaceRecord> {
    // The file of sets may have been edited by hand.
    validateRepoSetDraft(set);
    const id = newWorkspaceId();
    const name = requestedName?.trim() || set.name;
    const branch = worktreeBranchName(name, id);
    const repos = await checkoutLinkedTask(set.members, {
      mode,
      taskId: id,
      branch,
      worktreesDir: managedWorktreesDir(),
    });
    const linkedTask = { setId: set.id, setName: set.name, mode, repos };
    const path = mainRepo(repos).workPath;
    return this.workspaces
      .addWorkspace({ id, name, path, kind: "repoSet", linkedTask })
      .catch((error) => discardAndFail(repos, error));
  }

  /** The saved set stays as it is. */
  addRepoToLinkedTask(workspaceId: string, path: string) {
    return this.checkoutChanges(workspaceId, async (): Promise<WorkspaceRecord> => {
      const { workspace, task } = this.linkedTaskWorkspace(workspaceId);
      const folder = await inspectRepoFolder(path);
      const { repoRoot } = await inspectGitRepository(folder.path);
      if (task.repos.some((repo) => folderKey(repo.repoRoot) === folderKey(repoRoot))) {
        throw new Error(t("repoSets.errors.alreadyInTask", { path: folder.path }));
      }

      const takenNames = task.repos.map((repo) => repo.name);
      const branch = mainRepo(task.repos).branch ?? worktreeBranchName(workspace.name, workspaceId);
      const added = await checkoutForLinkedTask(
        { name: uniqueRepoName(folder.name, takenNames), role: "linked", sourcePath: folder.path },
        { mode: task.mode, taskId: workspaceId, branch, worktreesDir: managedWorktreesDir() },
        task.repos,
      );
      const linkedTask = { ...task, repos: [...task.repos, added] };
      // An addition that waited behind the release of its task finds the tab gone only now, and is refused.
      const updated = await this.workspaces.registry
        .change(workspaceId, { linkedTask })
        .catch((error) => discardAndFail([added], error));
      await writeRepoMap(workspaceId, linkedTask);
      return updated;
    });
  }

  /** The repository the panels show; null for a workspace that is no linked task. */
  focusedRepo({ id, linkedTask }: WorkspaceRecord): LinkedRepo | null {
    const repos = linkedTask?.repos ?? [];
    const focusedName = this.focusedRepoByWorkspace.get(id);
    return (
      repos.find(({ name }) => name === focusedName) ?? repos.find(({ role }) => role === "main") ?? null
    );
  }

  focusLinkedRepo(workspaceId: string, name: string): void {
    const { workspace, task } = this.linkedTaskWorkspace(workspaceId);
    const repo = task.repos.find((candidate) => candidate.name === name);
    if (!repo) throw new Error(t("repoSets.errors.repositoryNotInTask", { name }));
    if (repo === this.focusedRepo(workspace)) return;

    this.focusedRepoByWorkspace.set(workspaceId, name);
    this.workspaces.files.moveTo(workspaceId, repo.workPath);
    if (this.workspaces.registry.activeId === workspaceId)
      this.workspaces.files.changes.emit(WHOLE_TREE_CHANGE);
  }

  async getLinkedTaskStatus(workspaceId: string) {
    const { workspace, task } = this.linkedTaskWorkspace(workspaceId);
    return readLinkedRepoStatuses(task.repos, this.focusedRepo(workspace)?.name);
  }

  /** Waits for a repository that is just being added, so that its checkout goes too. */
  releaseLinkedTask(workspaceId: string) {
    return this.checkoutChanges(workspaceId, async (): Promise<WorkspaceRemovalResult> => {
      const repos = this.workspaces.registry.find(workspaceId)?.linkedTask?.repos ?? [];
      const kept = await removeLinkedTaskCheckouts(repos);
      this.focusedRepoByWorkspace.delete(workspaceId);
      await deleteRepoMap(workspaceId);
      const worktreeRemoved = repos.filter((repo) => repo.managed).length > kept.length;
      return { worktreeRemoved, ...(kept.length > 0 && { preservedWorktreePaths: kept }) };
    });
  }

  private linkedTaskWorkspace(workspaceId: string) {
    const workspace = this.workspaces.registry.require(workspaceId);
    if (!workspace.linkedTask) throw new Error(t("repoSets.errors.notLinkedTask"));
    return { workspace, task: workspace.linkedTask };
  }
}
