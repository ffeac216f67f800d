/*
 * Answers requests for the session list, the lineage and the archive; archiving and unarchiving
 * reply with the whole updated archive, so the caller needn't ask again.
 */
import { readSessionLineage } from "@main/sessions/session-lineage-reader";
import { listSessions } from "@main/sessions/session-list";
import type { SessionContext } from "./session-context";

export function registerHistoryHandlers({
  handle,
  workspaceManager,
  archivedSessions,
}: SessionContext): void {
  async function list() {
    try {
      // Runs before the listing, so the list is read after empty runtimes are gone.
      await workspaceManager.pruneEmptySessionRuntimes();
      return await listSessions(workspaceManager.getWorkspaces());
    } catch {
      // A failed prune or read gives an empty list, not an error.
      return [];
    }
  }

  handle("session:list", list);
  handle("session:list-all", list);
  handle("session:get-lineage", readSessionLineage);
  handle("session:list-archived", () => archivedSessions.getAll());
  handle("session:archive", async (sessionId) => {
    await archivedSessions.archive(sessionId);
    return archivedSessions.getAll();
  });
  handle("session:unarchive", async (sessionId) => {
    await archivedSessions.unarchive(sessionId);
    return archivedSessions.getAll();
  });
}
