export type WorkspaceActivityState = "working" | "needs-approval" | "completed" | "failed";

export interface WorkspaceActivity {
  state: WorkspaceActivityState;
  /** When the workspace entered that state, in milliseconds since the epoch. */
  since: number;
}

/** By workspace id; a workspace without activity is absent. */
export type WorkspaceActivityMap = Record<string, WorkspaceActivity>;

/** What a click on a desktop notification asks the page to open. */
export interface ActivationIntent {
  workspaceId: string;
  sessionPath?: string;
  runtimeId?: string;
}
