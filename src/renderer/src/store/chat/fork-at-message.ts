/*
 * Forks a conversation at one of its user messages, either to send an edited text from there or to
 * carry on without it. Both paths first look up the message and its fork point among the lines
 * that the session holds, and fork only then. An edit also names the fork and sends the new text
 * with the old pictures. Since each step waits, the code checks again and again whether the same
 * chat is still on view.
 */
import type { ChatMessage } from "@renderer/transcript/chat-types";
import { t } from "@shared/i18n/translate";
import { type ForkPoint, forkPointForUserMessage } from "@shared/sessions/fork-point";
import { sessionPreview, truncateTitle } from "@shared/sessions/session-preview";
import { isWorking, type SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import { watchChat } from "../overtaken";
import type { Store } from "../store";
import { shownRuntime } from "./owned-messages";
import { type Pictures, picturesOf } from "./pictures";
import { currentSurface, sendBehind } from "./send-prompt";
import { reportFailure } from "./system-lines";

const EDITED_TITLE_CODE_POINTS = 24;
const BRANCH_EXCERPT_CHARS = 100;

/** The user may turn to another conversation at once: this one is forked all the same, and gets the message. */
export async function editAndResend(store: Store, messageId: string, text: string): Promise<boolean> {
  const { get } = store;
  const isCurrent = watchChat(store);
  // Read before the first wait, as are the surface and the name: afterwards the store may describe
  // another conversation.
  const tab = shownRuntime(store);
  const surface = currentSurface(store);
  const { sessionName } = get().sessionState ?? {};
  let pictures: Pictures = {};
  try {
    const { point, message, saved } = await findForkPoint(store, messageId);
    // Throws when a picture's data is missing, so this must come before the fork: a failure then
    // leaves the conversation as it was.
    pictures = picturesOf(message);
    const isForked = isCurrent() ? get().forkFrom(point.entryId) : forkBehind(store, point.entryId, tab);
    if (!(await isForked)) return false;
    const title = sessionTitleForFork(sessionName, saved);
    if (title) await get().setSessionName(editedName(title), tab?.runtimeId);
  } catch (error) {
    if (isCurrent()) reportFailure(store, "store.messages.editResendError", error);
    return false;
  }
  if (isCurrent()) return get().sendPrompt(text, pictures);
  // Of a closed conversation, the editor keeps the text.
  if (!tab || !(tab.runtimeId in get().sessionRuntimes)) return false;
  // A failed call doesn't reject here: `sendBehind` gives the draft back to the composer of its
  // workspace.
  await sendBehind(store, tab, text, { ...pictures, surface });
  return true;
}

/** Nobody is there to be asked whether running work may end. */
async function forkBehind({ bridge, get }: Store, entryId: string, left: SessionRuntimeInfo | undefined) {
  // Looked up anew, since the tab may have closed or begun a turn during the wait.
  const tab = get().sessionRuntimes[left?.runtimeId ?? ""];
  if (!tab || isWorking(tab)) return false;
  const reply = await bridge.session.fork(entryId, tab.runtimeId);
  return reply.success && reply.data?.cancelled !== true;
}

/** The conversation goes on from before that message, in a session of its own. */
export async function branchFromMessage(store: Store, messageId: string): Promise<void> {
  const { get } = store;
  const isCurrent = watchChat(store);
  try {
    const { point, message } = await findForkPoint(store, messageId);
    // Checked on both sides of the fork, or the notice could land in another chat.
    if (!isCurrent() || !(await get().forkFrom(point.entryId)) || !isCurrent()) return;
    const { content } = message;
    // Of 130 characters the first 100 stay, plus the dots; exactly 100 stay whole.
    const excerpt =
      content.length > BRANCH_EXCERPT_CHARS ? `${content.slice(0, BRANCH_EXCERPT_CHARS)}...` : content;
    store.get().addNotice(t("chat.message.branchedFrom", { excerpt }));
  } catch (error) {
    if (isCurrent()) reportFailure(store, "store.messages.branchError", error);
  }
}

async function findForkPoint(
  store: Store,
  messageId: string,
): Promise<{ point: ForkPoint; message: ChatMessage; saved: ChatMessage[] }> {
  const { get } = store;
  const isCurrent = watchChat(store);
  const { messages: shown } = get();
  await get().loadForkMessages();
  // Once the user has left, the store's lines belong to another chat, so those read before the
  // wait stand in.
  const { messages, forkMessages } = isCurrent() ? get() : { ...get(), messages: shown };
  const saved = messages.filter(({ notInSession, unsaid }) => !notInSession && !unsaid);
  const message = saved.find(({ id }) => id === messageId);
  const point = forkPointForUserMessage(saved, messageId, forkMessages);
  if (!message || !point) throw new Error(t("store.messages.editNotInSession"));
  return { point, message, saved };
}

function sessionTitleForFork(sessionName: string | null | undefined, messages: ChatMessage[]): string | null {
  const firstPrompt = messages.find(({ role }) => role === "user")?.content ?? "";
  // A name of blanks counts as none.
  return sessionName?.trim() || sessionPreview(firstPrompt);
}

function editedName(title: string): string {
  // The limit holds for the title alone; the translated wording around it comes on top.
  return t("store.messages.editedSessionName", { title: truncateTitle(title, EDITED_TITLE_CODE_POINTS) });
}
