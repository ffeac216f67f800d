import { loadAppSettings } from "@main/settings/settings-store";
import { inspectRepoFolder } from "@main/workspaces/linked/repo-set-drafts";
import type { WorkspaceContext } from "@main/workspaces/workspace-context";
import { startNewTabInBackground } from "@main/workspaces/workspace-handlers";
import { WHOLE_TREE_CHANGE } from "@shared/files/types";
import { t } from "@shared/i18n/translate";
import { isMidTurn } from "@shared/workspaces/session-runtime";
import { shipLinkedTask } from "./linked-ship";
import { RepoSetStore } from "./repo-set-store";

export function registerLinkedTaskHandlers({ handle, broadcast, workspaceManager }: WorkspaceContext): void {
  const repoSets = new RepoSetStore();

  handle("repo-set:list", () => repoSets.list());
  handle("repo-set:save", (draft) => repoSets.save(draft));
  handle("repo-set:delete", (id) => repoSets.delete(id));
  handle("repo-set:inspect-folder", (path) => inspectRepoFolder(path));

  handle("linked-task:create", async (options) => {
    const set = await repoSets.get(options.setId);
    const settings = await loadAppSettings();
    const tab = await workspaceManager.createLinkedTaskWorkspace(set, options);
    startNewTabInBackground(workspaceManager, tab, settings);
    return tab;
  });

  handle("linked-task:add-repo", (workspaceId, path) =>
    workspaceManager.addRepoToLinkedTask(workspaceId, path),
  );
  handle("linked-task:focus-repo", (workspaceId, name) =>
    workspaceManager.focusLinkedRepo(workspaceId, name),
  );
  handle("linked-task:status", (workspaceId) => workspaceManager.getLinkedTaskStatus(workspaceId));

  handle("linked-task:ship", async (workspaceId, request) => {
    const task = workspaceManager.getWorkspace(workspaceId)?.linkedTask;
    if (!task) throw new Error(t("repoSets.errors.notLinkedTask"));
    if (workspaceManager.getSessionRuntimes(workspaceId).some(isMidTurn)) {
      throw new Error(t("repoSets.ship.errors.agentWorking"));
    }
    const result = await shipLinkedTask(task.repos, request);
    if (workspaceManager.getActiveWorkspaceId() === workspaceId)
      broadcast("event:file-change", WHOLE_TREE_CHANGE);
    return result;
  });
}
