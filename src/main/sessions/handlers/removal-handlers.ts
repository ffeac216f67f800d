/*
 * Registers the two ways a session file gets removed: closing a runtime whose file is disposable,
 * and deleting a file by its path. Both close the runtime first and then go through
 * `removeSession`, which captures statistics, deletes the file and clears the labels kept under
 * its id, in that order.
 */
import type { IpcContext } from "@main/ipc/context";
import { isDisposableSessionFile } from "@main/workspaces/runtimes/runtime-tabs";
import { SESSION_FILE_EXTENSION, sessionIdFromPath } from "@shared/sessions/session-id";
import type { SessionRemoval } from "@shared/sessions/types";
import { activityStatsStore } from "../activity-stats";
import { isWithinSessionRoots } from "../oru-paths";
import { deleteSessionFile } from "../session-trash";

/** Closing a tab settles only when its engine has ended, so nothing writes to the file once it is removed. */
export function registerRemovalHandlers({
  handle,
  workspaceManager,
  archivedSessions,
  tagManager,
}: IpcContext): void {
  async function removeSession(path: string): Promise<SessionRemoval> {
    // Has to come before the deletion, while the file can still be read.
    await activityStatsStore.captureBeforeDelete(path);
    const removal = await deleteSessionFile(path);
    // A file that couldn't be deleted keeps its archive mark and its tags.
    if (removal.ok) {
      const id = sessionIdFromPath(path);
      await Promise.all([archivedSessions.forget(id), tagManager.setTags(id, []), tagManager.forgetAuto(id)]);
    }
    return removal;
  }

  handle("session:close-runtime", async (runtimeId) => {
    const closed = await workspaceManager.closeSessionRuntime(runtimeId);
    // Without a session path, or with a file that isn't disposable, the file stays and the answer
    // has no `deleted` field.
    if (!closed?.sessionPath || !(await isDisposableSessionFile(closed))) return closed;
    return { ...closed, deleted: (await removeSession(closed.sessionPath)).ok };
  });

  handle("session:delete", async (sessionPath) => {
    if (!sessionPath.endsWith(SESSION_FILE_EXTENSION))
      throw new Error("sessionPath must point to a .jsonl session file");
    if (!isWithinSessionRoots(sessionPath))
      throw new Error("sessionPath must be inside the Oru sessions directory");
    const owner = workspaceManager.getSessionRuntimeForPath(sessionPath);
    // With no runtime on this path nothing is closed, and the replacement below is null.
    const closed = owner && (await workspaceManager.closeSessionRuntime(owner.runtimeId));
    const removal = await removeSession(sessionPath);
    return { ...removal, replacementSessionPath: closed?.replacementSessionPath ?? null };
  });
}
