import type { ChatMessage } from "@renderer/transcript/chat-types";
import { t } from "@shared/i18n/translate";
import { type ForkPoint, forkPointForUserMessage } from "@shared/sessions/fork-point";
import { sessionPreview, truncateTitle } from "@shared/sessions/session-preview";
import { watchChat } from "../overtaken";
import type { Store } from "../store";
import { type Pictures, picturesOf } from "./pictures";
import { addNotice, reportFailure } from "./system-lines";

const EDITED_TITLE_CODE_POINTS = 24;
const BRANCH_EXCERPT_CHARS = 100;

export async function editAndResend(store: Store, messageId: string, text: string): Promise<boolean> {
  const { get } = store;
  const isCurrent = watchChat(store);
  let pictures: Pictures = {};
  try {
    const { point, message, saved } = await findForkPoint(store, messageId);
    if (!isCurrent()) return false;
    pictures = picturesOf(message);
    const title = sessionTitleForFork(get().sessionState?.sessionName, saved);
    if (!(await get().forkFrom(point.entryId)) || !isCurrent()) return false;
    if (title) await get().setSessionName(editedName(title));
  } catch (error) {
    if (isCurrent()) reportFailure(store, "store.messages.editResendError", error);
    return false;
  }
  return isCurrent() && get().sendPrompt(text, pictures);
}

/** The conversation goes on from before that message, in a session of its own. */
export async function branchFromMessage(store: Store, messageId: string): Promise<void> {
  const { get } = store;
  const isCurrent = watchChat(store);
  try {
    const { point, message } = await findForkPoint(store, messageId);
    if (!isCurrent() || !(await get().forkFrom(point.entryId)) || !isCurrent()) return;
    const { content } = message;
    const excerpt =
      content.length > BRANCH_EXCERPT_CHARS ? `${content.slice(0, BRANCH_EXCERPT_CHARS)}...` : content;
    addNotice(store, t("chat.message.branchedFrom", { excerpt }));
  } catch (error) {
    if (isCurrent()) reportFailure(store, "store.messages.branchError", error);
  }
}

async function findForkPoint(
  { get }: Store,
  messageId: string,
): Promise<{ point: ForkPoint; message: ChatMessage; saved: ChatMessage[] }> {
  await get().loadForkMessages();
  const { messages, forkMessages } = get();
  const saved = messages.filter(({ notInSession, unsaid }) => !notInSession && !unsaid);
  const message = saved.find(({ id }) => id === messageId);
  const point = forkPointForUserMessage(saved, messageId, forkMessages);
  if (!message || !point) throw new Error(t("store.messages.editNotInSession"));
  return { point, message, saved };
}

function sessionTitleForFork(sessionName: string | null | undefined, messages: ChatMessage[]): string | null {
  const firstPrompt = messages.find(({ role }) => role === "user")?.content ?? "";
  return sessionName?.trim() || sessionPreview(firstPrompt);
}

function editedName(title: string): string {
  return t("store.messages.editedSessionName", { title: truncateTitle(title, EDITED_TITLE_CODE_POINTS) });
}
