import { FileService } from "@main/files/file-service";
import { inspectRepoFolder } from "@main/workspaces/linked/repo-set-drafts";
import type { WorkspaceContext } from "@main/workspaces/workspace-context";
import { startNewTabInBackground } from "@main/workspaces/workspace-handlers";
import { WHOLE_TREE_CHANGE } from "@shared/files/types";
import { t } from "@shared/i18n/translate";
import type { ShipRequest } from "@shared/linked-tasks/ship";
import { createKeyedQueue } from "@shared/util/serial-queue";
import { isWorking } from "@shared/workspaces/session-runtime";
import { shipLinkedTask } from "./linked-ship";
import { RepoSetStore } from "./repo-set-store";

export function registerLinkedTaskHandlers({ handle, broadcast, workspaceManager }: WorkspaceContext): void {
  const repoSets = new RepoSetStore();
  /** A page that was reloaded knows nothing of a ship under way, and may ask for another. */
  const oneShipAtATime = createKeyedQueue();

  handle("repo-set:list", () => repoSets.list());
  handle("repo-set:save", (draft) => repoSets.save(draft));
  handle("repo-set:delete", (id) => repoSets.delete(id));
  handle("repo-set:inspect-folder", (path) => inspectRepoFolder(path));

  handle("linked-task:create", async (options) => {
    const set = await repoSets.get(options.setId);
    const tab = await workspaceManager.linkedTasks.createLinkedTaskWorkspace(set, options);
    startNewTabInBackground(workspaceManager, tab);
    return tab;
  });

  handle("linked-task:add-repo", (workspaceId, path) =>
    workspaceManager.linkedTasks.addRepoToLinkedTask(workspaceId, path),
  );
  handle("linked-task:focus-repo", (workspaceId, name) =>
    workspaceManager.linkedTasks.focusLinkedRepo(workspaceId, name),
  );
  handle("linked-task:search-files", (workspaceId, name, query) => {
    const repos = workspaceManager.getWorkspace(workspaceId)?.linkedTask?.repos;
    const repo = repos?.find((known) => known.name === name);
    return repo ? new FileService(repo.workPath).searchFiles(query) : [];
  });
  handle("linked-task:status", (workspaceId) =>
    workspaceManager.linkedTasks.getLinkedTaskStatus(workspaceId),
  );

  async function ship(workspaceId: string, request: ShipRequest) {
    const task = workspaceManager.getWorkspace(workspaceId)?.linkedTask;
    if (!task) throw new Error(t("repoSets.errors.notLinkedTask"));
    if (workspaceManager.tabs.getSessionRuntimes(workspaceId).some(isWorking)) {
      throw new Error(t("repoSets.ship.errors.agentWorking"));
    }
    const result = await shipLinkedTask(task.repos, request);
    if (workspaceManager.getActiveWorkspaceId() === workspaceId)
      broadcast("event:file-change", WHOLE_TREE_CHANGE);
    return result;
  }
  handle("linked-task:ship", (workspaceId, request) =>
    oneShipAtATime(workspaceId, () => ship(workspaceId, request)),
  );
}
