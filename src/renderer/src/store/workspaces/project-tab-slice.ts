import { t } from "@shared/i18n/translate";
import { errorMessage } from "@shared/util/errors";
import type { LinkedTaskOptions } from "@shared/workspaces/linked-task";
import { projectOf } from "@shared/workspaces/workspace";
import { addSystemLine, reportFailure } from "../chat/system-lines";
import type { Store } from "../store";
import { moveProjectTab, projectTabs, type TabPlacement } from "./project-tab-order";

const NOT_A_REPOSITORY = /not a git repository/i;

/** The order of the project tabs, and the tabs that are checkouts of their own. */
export interface ProjectTabSlice {
  /** Workspace ids as the user arranged them. */
  projectTabOrder: string[];

  reorderProjectTab(sourceId: string, targetId: string, placement: TabPlacement): void;
  createWorktreeTab(): Promise<void>;
  /** False when the user chose to keep editing. Rejects when the host cannot make the task. */
  createLinkedTaskTab(options: LinkedTaskOptions): Promise<boolean>;
  /** Rejects when the folder dialog fails. A refusal is a line in the chat, and is told to `onRefusal`. */
  addRepoToLinkedTask(onRefusal?: (error: unknown) => void): Promise<void>;
}

export const createProjectTabSlice = (store: Store): ProjectTabSlice => {
  const { bridge, env, get, set, memory } = store;
  /** For which projects a tab is being made. */
  const making = new Set<string | undefined>();

  /** Making a tab takes a while. Only edits that were there before it have been asked about. */
  async function showNewTab(workspaceId: string, asked: boolean) {
    await get().loadWorkspaces();
    const activated = await get().activateWorkspace(workspaceId, { skipDirtyConfirm: asked });
    if (activated) get().showChat();
    return activated;
  }

  return {
    projectTabOrder: env.readProjectTabOrder(),

    reorderProjectTab(sourceId, targetId, placement) {
      const shown = projectTabs(get().workspaces, get().projectTabOrder).map(({ id }) => id);
      const projectTabOrder = moveProjectTab(shown, sourceId, targetId, placement);
      if (projectTabOrder.every((id, index) => id === shown[index])) return;
      set({ projectTabOrder });
      env.rememberProjectTabOrder(projectTabOrder);
    },

    async createWorktreeTab() {
      const asked = get().editorDirty;
      if (!(await get().confirmDiscardEditorChanges())) return;
      const { activeWorkspace, workspaces } = get();
      // Words that are typed for the new tab before it is there press its button again.
      if (making.has(activeWorkspace?.id)) return;
      making.add(activeWorkspace?.id);
      // Of a large project it takes seconds, and the next words are meant for the new tab.
      set({ typesInShell: false });
      try {
        // From the tab of another task it would begin with the commits of that one.
        const tab = await bridge.workspace.createTab(
          activeWorkspace ? { sourceWorkspaceId: projectOf(activeWorkspace.id, workspaces) } : undefined,
        );
        if (!(await showNewTab(tab.id, asked)) || !tab.sourceWasDirty) return;
        // Opening the tab's session empties the chat.
        await memory.pendingLastSessionOpen;
        if (get().activeWorkspace?.id === tab.id) get().addNotice(t("store.messages.tabFromLastCommit"));
      } catch (error) {
        if (NOT_A_REPOSITORY.test(errorMessage(error)))
          addSystemLine(store, t("store.messages.notGitRepository"));
        else reportFailure(store, "store.messages.newIsolatedTabError", error);
      } finally {
        making.delete(activeWorkspace?.id);
      }
    },

    async createLinkedTaskTab(options) {
      const asked = get().editorDirty;
      if (!(await get().confirmDiscardEditorChanges())) return false;
      const tab = await bridge.linkedTask.create(options);
      await showNewTab(tab.id, asked);
      return true;
    },

    async addRepoToLinkedTask(onRefusal) {
      const workspace = get().activeWorkspace;
      if (!workspace?.linkedTask) return;
      const folder = await bridge.system.openDialog({ title: t("repoSets.edit.pickFolderTitle") });
      if (!folder) return;
      await bridge.linkedTask.addRepo(workspace.id, folder).then(get().loadWorkspaces, (error) => {
        reportFailure(store, "store.messages.addRepositoryError", error);
        onRefusal?.(error);
      });
    },
  };
};
