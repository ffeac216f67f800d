import type { SessionRuntimeInfo } from "@shared/workspaces/session-runtime";

export type SessionTab = SessionRuntimeInfo & { sessionPath: string };

/** The open sessions of a workspace, the most recently opened first. */
export function sessionTabs(runtimes: Record<string, SessionRuntimeInfo>, workspaceId: string): SessionTab[] {
  return Object.values(runtimes)
    .filter((runtime): runtime is SessionTab => runtime.workspaceId === workspaceId && !!runtime.sessionPath)
    .reverse();
}
