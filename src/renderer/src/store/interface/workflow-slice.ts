import type { WorkflowRunSummary } from "@shared/workflows/workflow-run";
import { quietly } from "../quietly";
import type { Store } from "../store";

/** The workflow navigator. */
export interface WorkflowSlice {
  workflowPanelOpen: boolean;
  /** The session whose runs alone are listed. */
  workflowPanelFilter: string | null;
  /** The workspace whose runs alone are listed. */
  workflowPanelWorkspaceId: string | null;
  workflowRuns: WorkflowRunSummary[];

  setWorkflowPanelOpen(open: boolean): void;
  openWorkflowRunsForSession(sessionId: string): void;
  openWorkflowRunsForWorkspace(workspaceId: string | null): void;
  refreshWorkflowRuns(): Promise<void>;
}

const OPEN_ON_ALL_RUNS = {
  workflowPanelOpen: true,
  workflowPanelFilter: null,
  workflowPanelWorkspaceId: null,
};

/** Opened without a scope, the workflow navigator owns the main pane. */
export function isGlobalWorkflowOpen(state: WorkflowSlice): boolean {
  return (
    state.workflowPanelOpen && state.workflowPanelFilter === null && state.workflowPanelWorkspaceId === null
  );
}

export const createWorkflowSlice = ({ bridge, set }: Store): WorkflowSlice => ({
  workflowPanelOpen: false,
  workflowPanelFilter: null,
  workflowPanelWorkspaceId: null,
  workflowRuns: [],

  setWorkflowPanelOpen: (open) => set(open ? OPEN_ON_ALL_RUNS : { workflowPanelOpen: false }),
  openWorkflowRunsForSession: (sessionId) => set({ ...OPEN_ON_ALL_RUNS, workflowPanelFilter: sessionId }),
  openWorkflowRunsForWorkspace: (workspaceId) =>
    set({ ...OPEN_ON_ALL_RUNS, workflowPanelWorkspaceId: workspaceId }),

  async refreshWorkflowRuns() {
    set({ workflowRuns: (await quietly(bridge.workflows.list())) ?? [] });
  },
});
