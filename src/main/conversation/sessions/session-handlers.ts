/*
 * Registers all session requests: the runtime and conversation groups from their own modules,
 * history and removal from here. Paths given by a caller are checked before a stored conversation
 * is read or a file deleted. A deletion goes through the tabs, which are handed removeFile as the
 * step that removes the file and its records. Closing a tab takes the same way, but only for a
 * file that isDisposableSessionFile accepts.
 */
import { activityStatsStore } from "@main/sessions/activity-stats";
import type { ArchivedSessionsManager } from "@main/sessions/archived-sessions";
import { isWithinSessionRoots } from "@main/sessions/oru-paths";
import { readSessionLineage } from "@main/sessions/session-lineage-reader";
import { listSessions } from "@main/sessions/session-list";
import type { SessionTagManager } from "@main/sessions/session-tags";
import { deleteSessionFile } from "@main/sessions/session-trash";
import { readStoredConversation } from "@main/sessions/stored-conversation";
import { pathExists } from "@main/util/path-exists";
import type { WorkspaceContext } from "@main/workspaces/workspace-context";
import { SESSION_FILE_EXTENSION, sessionIdFromPath } from "@shared/sessions/session-id";
import type { SessionRemoval } from "@shared/sessions/types";
import type { SessionRuntimeCloseResult } from "@shared/workspaces/session-runtime";
import { registerConversationHandlers } from "./conversation-handlers";
import { registerRuntimeHandlers } from "./runtime-handlers";

interface SessionContext extends WorkspaceContext {
  tagManager: SessionTagManager;
  archivedSessions: ArchivedSessionsManager;
}

export function registerSessionHandlers(context: SessionContext): void {
  registerRuntimeHandlers(context);
  registerConversationHandlers(context);
  registerHistoryHandlers(context);
  registerRemovalHandlers(context);
}

/**
 * Throws on the wrong extension or a place outside the session roots; callers run it before they
 * touch the path.
 */
function assertSessionFile(sessionPath: string): void {
  if (!sessionPath.endsWith(SESSION_FILE_EXTENSION))
    throw new Error("sessionPath must point to a .jsonl session file");
  if (!isWithinSessionRoots(sessionPath))
    throw new Error("sessionPath must be inside the Oru sessions directory");
}

function registerHistoryHandlers({ handle, workspaceManager, archivedSessions }: SessionContext): void {
  // Built anew for each request, so that sessions kept under a workspace's earlier folders are
  // found too.
  const workspaces = () =>
    workspaceManager.getWorkspaces().map((workspace) => ({
      ...workspace,
      earlierFolders: workspaceManager.registry.earlierFoldersOf(workspace),
    }));

  async function list() {
    try {
      // Comes before the listing, and inside the try: if it fails, the reply is an empty list.
      await workspaceManager.tabs.pruneEmptySessionRuntimes();
      return await listSessions(workspaces());
    } catch {
      return [];
    }
  }

  handle("session:list", list);
  handle("session:list-all", list);
  handle("session:get-lineage", () => readSessionLineage(workspaces()));
  handle("session:read-stored", (sessionPath) => {
    assertSessionFile(sessionPath);
    return readStoredConversation(sessionPath);
  });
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

/** The only condition under which a session file is deleted without the user asking for it. */
export async function isDisposableSessionFile(closed: SessionRuntimeCloseResult): Promise<boolean> {
  const { appCreated, empty, sessionPath } = closed;
  // The disk is asked last: a tab with appCreated true but empty false gives false without a
  // lookup.
  return (
    appCreated &&
    empty &&
    sessionPath !== null &&
    isWithinSessionRoots(sessionPath) &&
    pathExists(sessionPath)
  );
}

function registerRemovalHandlers({
  handle,
  workspaceManager,
  archivedSessions,
  tagManager,
}: SessionContext): void {
  const { tabs } = workspaceManager;

  async function removeFile(path: string): Promise<SessionRemoval> {
    // Needs the file, so it runs before the deletion.
    await activityStatsStore.captureBeforeDelete(path);
    const removal = await deleteSessionFile(path);
    // The id's archive entry and tags go only once the file is gone; after a failure they stay.
    if (removal.ok) {
      const id = sessionIdFromPath(path);
      await Promise.all([
        archivedSessions.forget(id),
        tagManager.setTags(id, [], { lenient: true }),
        tagManager.forgetAuto(id),
      ]);
    }
    return removal;
  }
  // The tabs decide when removeFile runs; both handlers below delete through here.
  const deleteSession = (path: string) => tabs.deleteSession(path, () => removeFile(path));

  handle("session:close-runtime", async (runtimeId) => {
    const closed = await tabs.closeSessionRuntime(runtimeId);
    // The result is returned as it is, without a deleted field, when there is no file or it must
    // be kept.
    if (!closed?.sessionPath || !(await isDisposableSessionFile(closed))) return closed;
    // Asked after the awaits above, during which the user may have opened the file in another tab;
    // it is then kept and deleted is false.
    const wasOpenedAgain = tabs.ownerOfFile(closed.sessionPath) !== null;
    return { ...closed, deleted: !wasOpenedAgain && (await deleteSession(closed.sessionPath)).ok };
  });

  handle("session:delete", (sessionPath) => {
    // Throws before any tab is touched.
    assertSessionFile(sessionPath);
    return deleteSession(sessionPath);
  });
}
