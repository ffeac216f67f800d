/*
 * Registers the channels that list sessions, read their lineage and archive them. Both list
 * channels share one function, which answers an empty list when pruning or listing fails.
 */
import type { IpcContext } from "@main/ipc/context";
import { readSessionLineage } from "../session-lineage-reader";
import { listSessions } from "../session-list";

export function registerHistoryHandlers({ handle, workspaceManager, archivedSessions }: IpcContext): void {
  async function list() {
    try {
      // Awaited first, so the listing starts only after pruning has finished.
      await workspaceManager.pruneEmptySessionRuntimes();
      return await listSessions(workspaceManager.getWorkspaces());
    } catch {
      return [];
    }
  }

  handle("session:list", list);
  handle("session:list-all", list);
  handle("session:get-lineage", readSessionLineage);
  handle("session:list-archived", () => archivedSessions.getAll());
  handle("session:archive", async (sessionId) => {
    await archivedSessions.archive(sessionId);
    // Answers with the whole archive as it stands after the change.
    return archivedSessions.getAll();
  });
  handle("session:unarchive", async (sessionId) => {
    await archivedSessions.unarchive(sessionId);
    return archivedSessions.getAll();
  });
}
