import { useAppStore } from "@renderer/store/app-store";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";

/** Whose runs are listed; with neither, everybody's. */
export interface RunScope {
  sessionId: string | null;
  workspace: WorkspaceRecord | undefined;
}

/** A project that is no workspace is no scope. */
export function useRunScope(): RunScope {
  const sessionId = useAppStore((state) => state.workflowPanelFilter);
  const workspace = useAppStore((state) =>
    state.workspaces.find(({ id }) => id === state.workflowPanelWorkspaceId),
  );
  return { sessionId, workspace };
}
