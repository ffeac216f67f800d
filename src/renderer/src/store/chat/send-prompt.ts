import { conversationSurface } from "@renderer/navigation/conversation-surface";
import type { ChatMessage, MessageAttachment } from "@renderer/transcript/chat-types";
import { generateId } from "@renderer/transcript/message-id";
import { splitAttachedFiles } from "@shared/chat/untrusted-data";
import type { ConversationSurface } from "@shared/content/workspace-conversation";
import type { PromptImage } from "@shared/engine/messages";
import { promptRefusal } from "@shared/engine/prompt-outcome";
import type { ComposerDraft, HandedMessage } from "@shared/engine/sent-message";
import { buildPlanningPrompt, stripInjectedPreamble } from "@shared/sessions/planning-preamble";
import { sessionIdFromPath } from "@shared/sessions/session-id";
import { errorMessage } from "@shared/util/errors";
import type { SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import { settledWorkspace } from "../engine/ready-engine";
import type { SentPrompt } from "../memory";
import { watchChat } from "../overtaken";
import { isActiveSessionListed, scheduleSessionListRefresh } from "../sessions/session-list-slice";
import type { Store } from "../store";
import { returnDraft } from "./composer-slice";
import { beginHandover, endHandover, giveUpHandover, shownRuntime } from "./owned-messages";
import { markNotInSession, settlePromptReply } from "./prompt-outcome";
import { addSystemLine, engineErrorText, systemLine } from "./system-lines";
import { CLOSED_TURN, idleTurnState, openedTurnState } from "./turn-state";

export interface PromptOptions {
  images?: PromptImage[];
  /** The images' display copies for the user's line. */
  attachments?: MessageAttachment[];
  /** What the composer held, and gets back when the message doesn't reach its conversation. */
  draft?: ComposerDraft;
  /** The message is not the user's wording, so a "#word" in it is no tag. */
  generated?: boolean;
}

/** Of a message that was written in the composer. */
export type DraftedOptions = PromptOptions & Required<Pick<PromptOptions, "draft">>;

interface Outgoing {
  message: string;
  images: PromptImage[] | undefined;
  surface: ConversationSurface | undefined;
  sent: HandedMessage;
}

const OPEN_WORKFLOWS = /^\/workflows?$/i;
const RUN_WORKFLOW = /^\/workflows run /i;
/** A number alone is none: a pasted log has thousands, and a stack trace has one for each frame. */
const HASHTAG = /(?<=#)(?!\d+(?![\w-]))[\w-]+/g;

export function currentSurface({ get }: Store): ConversationSurface | undefined {
  return conversationSurface(get().activeWorkspace?.id, get().currentView);
}

/** In the read-only mode a conversation's agent is asked for a plan. */
export function askedInMode({ get }: Store, message: string): string {
  return get().settings?.permissionMode === "plan-readonly" ? buildPlanningPrompt(message) : message;
}

export async function sendPrompt(
  store: Store,
  message: string,
  options: PromptOptions = {},
): Promise<boolean> {
  const { get, set } = store;
  // Taken before any wait: where the user goes meanwhile is not what the prompt is about.
  const surface = currentSurface(store);

  const command = message.trim();
  if (OPEN_WORKFLOWS.test(command) || RUN_WORKFLOW.test(command)) get().setWorkflowPanelOpen(true);
  if (OPEN_WORKFLOWS.test(command)) return true;

  const { images, attachments, generated } = options;
  const id = generateId();
  const draft = options.draft ?? draftOf(id, message, attachments);
  beginHandover(store, id, { workspaceId: get().activeWorkspace?.id ?? "", draft });
  if (!(await settledWorkspace(store))) {
    giveUpHandover(store, id);
    return false;
  }

  const line: ChatMessage = { id, role: "user", content: message, timestamp: Date.now(), attachments };
  if (get().isStreaming) set({ messages: [...get().messages, { ...line, unsaid: true }] });
  else get().addMessage(line);
  // Not awaited: the message waits for its engine with the host.
  if (get().oruStatus !== "running") void get().startOru();

  const runtimeId = get().activeSessionRuntimeId;
  const outgoing = { message, images, surface, sent: { id, runtimeId, text: message, draft } };
  const tags = generated ? [] : hashtagsOf(message);
  const isTagged = tagSession(store, outgoing.sent, tags);
  const isSent = await (get().isStreaming ? steerTurn(store, outgoing) : openTurn(store, outgoing));
  // By now the session is known, also that of an engine which had yet to start.
  if (!(await isTagged) && isSent) await tagSession(store, outgoing.sent, tags);
  return isSent;
}

/** A message whose last words have yet to come. One of the two ends it. */
export interface HeldPrompt {
  /** To the conversation that was on view when it was held. */
  send(message: string, options: DraftedOptions): void;
  giveBack(draft: ComposerDraft): void;
}

export function holdPrompt(store: Store, draft: ComposerDraft): HeldPrompt {
  const { get } = store;
  const id = generateId();
  const workspaceId = get().activeWorkspace?.id ?? "";
  const isCurrent = watchChat(store);
  const tab = shownRuntime(store);
  const surface = currentSurface(store);
  beginHandover(store, id, { workspaceId, draft });

  function giveBack(held: ComposerDraft) {
    endHandover(store, id);
    if (held.text || held.attachments.length > 0) returnDraft(store, workspaceId, held);
  }
  return {
    giveBack,
    send(message, options) {
      if (isCurrent()) {
        endHandover(store, id);
        get().recordPrompt(options.draft.text);
        void get().sendPrompt(message, options);
      } else if (tab && tab.runtimeId in get().sessionRuntimes) {
        endHandover(store, id);
        void sendBehind(store, tab, message, { ...options, surface });
      } else giveBack(options.draft);
    },
  };
}

/** To a conversation that the user has left since they sent it. */
export async function sendBehind(
  store: Store,
  { runtimeId, workspaceId }: SessionRuntimeInfo,
  message: string,
  { images, attachments, surface, ...options }: PromptOptions & { surface: ConversationSurface | undefined },
): Promise<void> {
  const id = generateId();
  const draft = options.draft ?? draftOf(id, message, attachments);
  const sent = { id, runtimeId, text: message, draft };
  beginHandover(store, id, { workspaceId, draft });
  try {
    const options = { images, conversation: surface, sent };
    await store.bridge.commands.prompt(askedInMode(store, message), options);
    endHandover(store, id);
    await tagSession(store, sent, hashtagsOf(message));
  } catch {
    // The host gives back whatever it has taken.
    giveUpHandover(store, id);
  }
}

function draftOf(id: string, text: string, pictures: MessageAttachment[] = []): ComposerDraft {
  const attachments = pictures.map(({ kind, name, mimeType, data }, index) => ({
    kind,
    name,
    path: `${id}/${index}`,
    image: { type: "image" as const, mimeType, data },
  }));
  return { text, attachments };
}

/** Attached files don't count: a C file would tag the session "include" and "define". */
function hashtagsOf(message: string): string[] {
  return (
    splitAttachedFiles(message)
      .text.match(HASHTAG)
      ?.map((tag) => tag.toLowerCase()) ?? []
  );
}

/** False while the session has no file. */
async function tagSession({ get, set }: Store, sent: HandedMessage, tags: string[]): Promise<boolean> {
  const { id, runtimeId } = sent;
  const { sessionRuntimes, activeSessionRuntimeId, sessionState } = get();
  const runtime = sessionRuntimes[runtimeId ?? activeSessionRuntimeId ?? ""];
  const sessionFile = runtime?.sessionPath ?? sessionState?.sessionFile;
  if (!sessionFile) return false;
  const failures: (string | undefined)[] = [];
  for (const tag of tags) failures.push(await get().addSessionTag(sessionIdFromPath(sessionFile), tag));
  const failure = failures.find(Boolean);
  const { messages } = get();
  const place = messages.findIndex((line) => line.id === id);
  if (failure && place >= 0) set({ messages: messages.toSpliced(place, 0, systemLine(failure)) });
  return true;
}

/** Undefined when the message never left the page, since another workspace is just opening. */
async function handOver<Reply>(store: Store, id: string, call: () => Promise<Reply>) {
  try {
    const reply = await store.get().inShownWorkspace(call);
    if (reply) endHandover(store, id);
    else giveUpHandover(store, id);
    return reply;
  } catch (error) {
    // The host gives back whatever it has taken.
    giveUpHandover(store, id);
    throw error;
  }
}

async function steerTurn(store: Store, { message, images, surface, sent }: Outgoing): Promise<boolean> {
  const { bridge, memory } = store;
  const isCurrent = watchChat(store);
  memory.localEchoes.record(message);
  try {
    const reply = await handOver(store, sent.id, () => bridge.commands.steer(message, images, surface, sent));
    if (!reply || reply.withdrawn) return false;
    const refusal = promptRefusal(reply);
    if (refusal && isCurrent()) reportUnsent(store, sent.id, refusal.reason);
  } catch (error) {
    if (isCurrent()) reportUnsent(store, sent.id, errorMessage(error));
  }
  return true;
}

async function openTurn(store: Store, { message, images, surface, sent }: Outgoing): Promise<boolean> {
  const { bridge, get, set, memory } = store;
  const isCurrent = watchChat(store);
  set(openedTurnState());
  // The list learns of a new session only when it is reloaded, and the first turn may take long.
  if (!isActiveSessionListed(get())) scheduleSessionListRefresh(store);

  const text = askedInMode(store, message);
  const prompt: SentPrompt = {
    generation: memory.sessionLoadGeneration,
    runsAtSend: memory.agentRunStarts,
    lineId: sent.id,
  };
  // As the echo will be read.
  memory.localEchoes.record(stripInjectedPreamble(text));
  memory.latestPrompt = prompt;
  try {
    const reply = await handOver(store, sent.id, () =>
      bridge.commands.prompt(text, { images, conversation: surface, sent }),
    ).finally(() => {
      prompt.replied = true;
    });
    const isSent = reply !== undefined && !reply.withdrawn;
    if (isCurrent() && isSent) await settlePromptReply(store, prompt, reply);
    else if (isCurrent()) set(idleTurnState());
    return isSent;
  } catch (error) {
    if (isCurrent() && !prompt.settled) {
      reportUnsent(store, sent.id, errorMessage(error));
      set(CLOSED_TURN);
    }
    return true;
  }
}

/** Unless the tab's snapshot, which comes first, has told of it: a message that is back, or the end of the engine. */
function reportUnsent(store: Store, lineId: string, reason: string): void {
  const runtime = shownRuntime(store);
  const isBack = runtime?.messages?.some(
    ({ id, returned }) => id === lineId && returned?.reason !== undefined,
  );
  if (isBack || reason === runtime?.crashReport) return;
  markNotInSession(store, lineId);
  addSystemLine(store, engineErrorText(reason));
}
