/*
 * Closes session tabs and deletes session files. Both requests take their turn in a queue keyed by
 * path, and both end in removeSession, which saves statistics, deletes the file and then clears
 * what was kept under the session's id. The tab is closed before its file is removed.
 */
import { activityStatsStore } from "@main/sessions/activity-stats";
import { isWithinSessionRoots } from "@main/sessions/oru-paths";
import { deleteSessionFile } from "@main/sessions/session-trash";
import { isDisposableSessionFile } from "@main/workspaces/runtimes/runtime-tabs";
import { SESSION_FILE_EXTENSION, sessionIdFromPath } from "@shared/sessions/session-id";
import type { SessionRemoval } from "@shared/sessions/types";
import { createKeyedQueue } from "@shared/util/serial-queue";
import type { SessionContext } from "./session-context";

/** Closing a tab settles only when its engine has ended, so nothing writes to the file once it is removed. */
export function registerRemovalHandlers({
  handle,
  workspaceManager,
  archivedSessions,
  tagManager,
}: SessionContext): void {
  /** By file: a deletion must also wait for the engine of a tab that was closed just before. */
  const inTurn = createKeyedQueue();

  async function removeSession(path: string): Promise<SessionRemoval> {
    // Must come first: the statistics are taken from a file that is gone after the next step.
    await activityStatsStore.captureBeforeDelete(path);
    const removal = await deleteSessionFile(path);
    // When the deletion fails, the session keeps its archive entry and tags.
    if (removal.ok) {
      const id = sessionIdFromPath(path);
      await Promise.all([archivedSessions.forget(id), tagManager.setTags(id, []), tagManager.forgetAuto(id)]);
    }
    return removal;
  }

  async function closeRuntime(runtimeId: string) {
    const closed = await workspaceManager.closeSessionRuntime(runtimeId);
    // A close without a disposable file is reported without a deleted field.
    if (!closed?.sessionPath || !(await isDisposableSessionFile(closed))) return closed;
    return { ...closed, deleted: (await removeSession(closed.sessionPath)).ok };
  }

  async function deleteSession(sessionPath: string) {
    const owner = workspaceManager.getSessionRuntimeForPath(sessionPath);
    // Without an owning tab nothing is closed, and replacementSessionPath below becomes null.
    const closed = owner && (await workspaceManager.closeSessionRuntime(owner.runtimeId));
    const removal = await removeSession(sessionPath);
    return { ...removal, replacementSessionPath: closed?.replacementSessionPath ?? null };
  }

  handle("session:close-runtime", (runtimeId) => {
    // Read before closing, since it is the queue's key; a tab without a file has nothing to wait
    // for.
    const path = workspaceManager.getSessionRuntime(runtimeId)?.sessionPath;
    return path ? inTurn(path, () => closeRuntime(runtimeId)) : closeRuntime(runtimeId);
  });

  handle("session:delete", (sessionPath) => {
    if (!sessionPath.endsWith(SESSION_FILE_EXTENSION))
      throw new Error("sessionPath must point to a .jsonl session file");
    if (!isWithinSessionRoots(sessionPath))
      throw new Error("sessionPath must be inside the Oru sessions directory");
    return inTurn(sessionPath, () => deleteSession(sessionPath));
  });
}
