/*
 * Replaces an earlier prompt by forking the session at that message, naming the fork and sending
 * the new text there. Each step waits for the one before, and the chat may change during a wait,
 * so `isCurrent` is asked again before going on.
 */
import type { ChatMessage } from "@renderer/transcript/chat-types";
import { t } from "@shared/i18n/translate";
import { forkPointForUserMessage } from "@shared/sessions/fork-point";
import { sessionPreview, truncateTitle } from "@shared/sessions/session-preview";
import { watchChat } from "../overtaken";
import type { Store } from "../store";
import { reportFailure } from "./system-lines";

const EDITED_TITLE_CODE_POINTS = 24;

/**
 * False means that the text was not sent, whether through a failure, a fork that did not happen or
 * a chat that changed meanwhile.
 */
export async function editAndResend(store: Store, messageId: string, text: string): Promise<boolean> {
  const { get } = store;
  const isCurrent = watchChat(store);
  try {
    await get().loadForkMessages();
    if (!isCurrent()) return false;
    // Read only after the load, as `forkMessages` from before it could be out of date.
    const { messages, forkMessages, sessionState } = get();
    const saved = messages.filter(({ notInSession }) => !notInSession);
    const point = forkPointForUserMessage(saved, messageId, forkMessages);
    if (!point) throw new Error(t("store.messages.editNotInSession"));

    // Taken from the state before the fork, so the name derives from the conversation being
    // edited.
    const title = sessionTitleForFork(sessionState?.sessionName, saved);
    if (!(await get().forkFrom(point.entryId)) || !isCurrent()) return false;
    if (title) await get().setSessionName(editedName(title));
  } catch (error) {
    // A failure that belongs to a chat no longer on view is not reported in the one that replaced
    // it.
    if (isCurrent()) reportFailure(store, "store.messages.editResendError", error);
    return false;
  }
  return isCurrent() && get().sendPrompt(text);
}

/**
 * A name of mere spaces trims to nothing and counts as none; the first user message then supplies
 * the title.
 */
function sessionTitleForFork(sessionName: string | null | undefined, messages: ChatMessage[]): string | null {
  const firstPrompt = messages.find(({ role }) => role === "user")?.content ?? "";
  return sessionName?.trim() || sessionPreview(firstPrompt);
}

function editedName(title: string): string {
  return t("store.messages.editedSessionName", { title: truncateTitle(title, EDITED_TITLE_CODE_POINTS) });
}
