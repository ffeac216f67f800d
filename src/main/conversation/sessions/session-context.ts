/*
 * Extends the workspace context with the tag and archive stores that the session handlers need for
 * listing and removal.
 */
import type { ArchivedSessionsManager } from "@main/sessions/archived-sessions";
import type { SessionTagManager } from "@main/sessions/session-tags";
import type { WorkspaceContext } from "@main/workspaces/workspace-context";

export interface SessionContext extends WorkspaceContext {
  tagManager: SessionTagManager;
  archivedSessions: ArchivedSessionsManager;
}
