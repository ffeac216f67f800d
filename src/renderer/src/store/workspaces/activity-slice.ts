import type { PendingPromptCounts } from "@shared/engine/extension-ui";
import { t } from "@shared/i18n/translate";
import type { WorkspaceActivityMap } from "@shared/workspaces/workspace-activity";
import { quietly } from "../quietly";
import type { Store } from "../store";

/** What the engines of all workspaces are doing in the background. */
export interface ActivitySlice {
  pendingPromptCounts: PendingPromptCounts;
  workspaceActivity: WorkspaceActivityMap;

  handlePendingPromptCounts(counts: PendingPromptCounts): void;
  handleWorkspaceActivity(activity: WorkspaceActivityMap): void;
  /** Catches up with what happened while no page listened, a held dialog included. */
  recoverPendingPrompts(): Promise<void>;
}

/** The active workspace's own dialog is on screen, so it doesn't count. */
export function countPromptsWaitingElsewhere(
  counts: PendingPromptCounts,
  activeId: string | null | undefined,
): number {
  return Object.entries(counts).reduce(
    (sum, [workspaceId, count]) => (workspaceId === activeId ? sum : sum + count),
    0,
  );
}

export function formatPromptsWaiting(count: number): string {
  return t("store.promptsWaiting", { count });
}

export const createActivitySlice = ({ bridge, get, set }: Store): ActivitySlice => {
  async function recoverHeldDialogs() {
    get().handlePendingPromptCounts(await bridge.ui.getPendingPrompts());
    // The store may not have its workspaces yet.
    const workspace = await bridge.workspace.getActive();
    if (workspace) await bridge.ui.flushPendingPrompts(workspace.id);
  }

  return {
    pendingPromptCounts: {},
    workspaceActivity: {},

    handlePendingPromptCounts: (pendingPromptCounts) => set({ pendingPromptCounts }),
    handleWorkspaceActivity: (workspaceActivity) => set({ workspaceActivity }),

    async recoverPendingPrompts() {
      get().recoverSteers();
      await quietly(bridge.workspace.getActivity().then(get().handleWorkspaceActivity));
      await quietly(recoverHeldDialogs());
    },
  };
};
