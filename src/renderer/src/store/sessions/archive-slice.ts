/*
 * Archives, restores and deletes sessions through the host and keeps the map of archived ones in
 * the store. Archiving takes over the map the host answers with, while a deletion takes its entry
 * out locally. Deleting the session on view is also a change of chat: it overtakes pending loads
 * first, then either opens a replacement or, on failure, makes up for the load it overtook.
 */
import { type TextKey, t } from "@shared/i18n/translate";
import type { ArchivedSessions, SessionDeleteResult, SessionListEntry } from "@shared/sessions/types";
import { errorMessage } from "@shared/util/errors";
import { without } from "@shared/util/records";
import { addSystemLine } from "../chat/system-lines";
import { redeliverHeldDialog } from "../engine/extension-ui-slice";
import { beginChatChange } from "../overtaken";
import { quietly } from "../quietly";
import type { Store } from "../store";
import { resumeOvertakenLoad } from "./history-load";
import { clearShownSession } from "./shown-session";

/** Putting sessions away, for now or for good. */
export interface ArchiveSlice {
  archivedSessions: ArchivedSessions;
  showArchived: boolean;

  loadArchivedSessions(): Promise<void>;
  /** Both answer the words of a failure, for where the user is; the chat has them too. */
  archiveSession(sessionId: string): Promise<string | undefined>;
  unarchiveSession(sessionId: string): Promise<string | undefined>;
  toggleShowArchived(): void;
  /** The caller shows the error of a result that is not ok. */
  deleteSession(entry: Pick<SessionListEntry, "path" | "sessionId">): Promise<SessionDeleteResult>;
}

export const createArchiveSlice = (store: Store): ArchiveSlice => {
  const { bridge, get, set } = store;

  // The host answers with the whole map, so it replaces the held one. A failure is caught here and
  // becomes the returned words, so undefined means success.
  async function changeArchive(change: Promise<ArchivedSessions>, failure: TextKey) {
    try {
      set({ archivedSessions: await change });
      return undefined;
    } catch (error) {
      const words = t(failure, { detail: errorMessage(error) });
      addSystemLine(store, words);
      return words;
    }
  }

  return {
    archivedSessions: {},
    showArchived: false,

    async loadArchivedSessions() {
      const archivedSessions = await quietly(bridge.session.listArchived());
      if (archivedSessions) set({ archivedSessions });
    },

    archiveSession: (sessionId) =>
      changeArchive(bridge.session.archive(sessionId), "store.messages.archiveError"),
    unarchiveSession: (sessionId) =>
      changeArchive(bridge.session.unarchive(sessionId), "store.messages.unarchiveError"),
    toggleShowArchived: () => set({ showArchived: !get().showArchived }),

    async deleteSession({ path, sessionId }) {
      // Asked again after the wait, since the user may have opened or left this session while the
      // host was deleting it.
      const isShown = () => get().sessionState?.sessionFile === path;
      // Stays undefined when another session is on view, and then neither a replacement nor a
      // resumed load follows.
      const isCurrent = isShown() ? beginChatChange(store) : undefined;
      try {
        const result = await bridge.session.delete(path);
        if (!result.ok) {
          // beginChatChange made a running load drop its answer, which would leave the chat
          // loading for good now that the session stays.
          if (isCurrent?.()) resumeOvertakenLoad(store);
          return result;
        }
        set({ archivedSessions: without(get().archivedSessions, sessionId) });
        // Before the list is read: the session on view would be put back into it as a row of the page's own.
        if (isShown()) clearShownSession(store);
        await get().refreshSessionList();
        // Skipped when the user has already moved on to another chat, which must not be replaced.
        if (isCurrent?.()) await openInstead(store, result.replacementSessionPath);
        return result;
      } catch (error) {
        store.get().addNotice(t("store.messages.deleteError", { detail: errorMessage(error) }));
        if (isCurrent?.()) resumeOvertakenLoad(store);
        return { ok: false, method: "unlink", error: errorMessage(error), replacementSessionPath: null };
      }
    },
  };
};

/**
 * Without a replacement from the host, a new session is started, so that the chat isn't left on
 * the deleted one.
 */
function openInstead(store: Store, replacement: string | null): Promise<void> {
  const { get } = store;
  redeliverHeldDialog(store);
  return replacement
    ? get().switchSession(replacement, get().activeWorkspace?.path)
    : get().createNewSession();
}
