/*
 * Shows a conversation for reading and lets it go on in a folder that the user picks. The store's
 * storedConversation links the two steps: the first fills it, the second takes the session from
 * it, activates the workspace of the folder, notes that folder under the session's id and switches
 * to the session.
 */
import type { ChatMessage } from "@renderer/transcript/chat-types";
import { keepTextOf, keptTextOf } from "@renderer/util/kept-texts";
import { t } from "@shared/i18n/translate";
import type { SessionSummary } from "@shared/sessions/types";
import { reportFailure } from "../chat/system-lines";
import { watchChat } from "../overtaken";
import type { Store } from "../store";
import { workspaceWithFolder } from "../workspaces/open-folder";
import { linesOfReply } from "./history-load";

const CHOSEN_FOLDERS_KEY = "oru-desktop.chosen-folders";

/** The folder in which the user had a conversation go on whose own one is gone. */
export const chosenFolderOf = ({ sessionId }: SessionSummary) => keptTextOf(CHOSEN_FOLDERS_KEY, sessionId);

/** Only to be read: the folder that its agent worked in is gone. */
export interface StoredConversation {
  session: SessionSummary;
  messages: ChatMessage[];
}

export async function showStoredConversation(store: Store, session: SessionSummary): Promise<void> {
  const isCurrent = watchChat(store);
  try {
    const messages = await linesOfReply(await store.bridge.session.readStored(session.path), isCurrent);
    // A reply without lines still opens the conversation, with an empty transcript.
    if (isCurrent()) store.set({ storedConversation: { session, messages: messages ?? [] } });
  } catch (error) {
    if (!isCurrent()) return;
    reportFailure(store, "store.messages.switchSessionError", error);
    store.get().setCurrentView("chat");
  }
}

export async function continueStoredConversation(store: Store): Promise<void> {
  const { bridge, get, set } = store;
  const stored = get().storedConversation;
  if (!stored) return;
  try {
    const folder = await bridge.system.openDialog({ title: t("dialogs.openFolder.title") });
    const workspace = folder && (await workspaceWithFolder(store, folder));
    // Without a folder, or when the workspace is not entered, the conversation stays open for
    // another try.
    if (!workspace || !(await get().activateWorkspace(workspace.id, { awaitingSession: true }))) return;
    // Noted only after the activation, so a folder that was not entered is never remembered.
    keepTextOf(CHOSEN_FOLDERS_KEY, stored.session.sessionId, workspace.path);
    // The switch below works from the local copy, so the state can be cleared first.
    set({ storedConversation: null });
    await get().switchSession(stored.session.path, workspace.path);
  } catch (error) {
    set({ storedConversation: null });
    reportFailure(store, "store.messages.changeFolderError", error);
    get().setCurrentView("chat");
  }
}
