import type { ChatMessage } from "@renderer/transcript/chat-types";
import { t } from "@shared/i18n/translate";
import type { SessionListEntry } from "@shared/sessions/types";
import { reportFailure } from "../chat/system-lines";
import { watchChat } from "../overtaken";
import type { Store } from "../store";
import { workspaceWithFolder } from "../workspaces/open-folder";
import { linesOfReply } from "./history-load";

/** Only to be read: the folder that its agent worked in is gone. */
export interface StoredConversation {
  session: SessionListEntry;
  messages: ChatMessage[];
}

export async function showStoredConversation(store: Store, session: SessionListEntry): Promise<void> {
  const isCurrent = watchChat(store);
  try {
    const messages = await linesOfReply(await store.bridge.session.readStored(session.path), isCurrent);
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
    if (!workspace || !(await get().activateWorkspace(workspace.id, { awaitingSession: true }))) return;
    set({ storedConversation: null });
    await get().switchSession(stored.session.path, workspace.path);
  } catch (error) {
    set({ storedConversation: null });
    reportFailure(store, "store.messages.changeFolderError", error);
    get().setCurrentView("chat");
  }
}
