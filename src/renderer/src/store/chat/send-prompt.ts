import { conversationSurface } from "@renderer/navigation/conversation-surface";
import type { ChatMessage, MessageAttachment } from "@renderer/transcript/chat-types";
import { generateId } from "@renderer/transcript/message-id";
import { splitAttachedFiles } from "@shared/chat/untrusted-data";
import type { ConversationSurface } from "@shared/content/workspace-conversation";
import type { PromptImage } from "@shared/engine/messages";
import { promptRefusal } from "@shared/engine/prompt-outcome";
import type { RpcResponse } from "@shared/engine/rpc";
import { buildPlanningPrompt, stripInjectedPreamble } from "@shared/sessions/planning-preamble";
import { sessionIdFromPath } from "@shared/sessions/session-id";
import { errorMessage } from "@shared/util/errors";
import { readyEngine } from "../engine/ready-engine";
import type { SentPrompt } from "../memory";
import { watchChat } from "../overtaken";
import { isActiveSessionListed, scheduleSessionListRefresh } from "../sessions/session-list-slice";
import type { Store } from "../store";
import { type ComposerDraft, keepWaitingDraft, returnDraft } from "./composer-slice";
import { markNotInSession, settlePromptReply } from "./prompt-outcome";
import { forgetSteers, type SentSteer, setSentSteers, takeBackSteers } from "./sent-steers";
import { addSystemLine, engineErrorText } from "./system-lines";
import { CLOSED_TURN, openedTurnState } from "./turn-state";

export interface PromptOptions {
  images?: PromptImage[];
  /** The images' display copies for the user's line. */
  attachments?: MessageAttachment[];
  /** What the composer held; it goes to `returnedDrafts` when the message cannot be sent. */
  draft?: ComposerDraft;
  /** The message is not the user's wording, so a "#word" in it is no tag. */
  generated?: boolean;
}

interface Outgoing {
  message: string;
  lineId: string;
  images: PromptImage[] | undefined;
  surface: ConversationSurface | undefined;
}

const OPEN_WORKFLOWS = /^\/workflows?$/i;
const RUN_WORKFLOW = /^\/workflows run /i;
const HASHTAG = /(?<=#)[\w-]+/g;

export function currentSurface({ get }: Store): ConversationSurface | undefined {
  return conversationSurface(get().activeWorkspace?.id, get().currentView);
}

export async function sendPrompt(
  store: Store,
  message: string,
  options: PromptOptions = {},
): Promise<boolean> {
  const { get } = store;
  // Taken before any wait: where the user goes while the engine starts is not what the prompt is about.
  const surface = currentSurface(store);
  const workspaceId = get().activeWorkspace?.id ?? "";

  const command = message.trim();
  if (OPEN_WORKFLOWS.test(command) || RUN_WORKFLOW.test(command)) get().setWorkflowPanelOpen(true);
  if (OPEN_WORKFLOWS.test(command)) return true;

  const tags = options.generated ? [] : hashtagsOf(message);
  const { draft } = options;
  const endWait = draft && keepWaitingDraft(store, workspaceId, draft);
  const isReady = (await readyEngine(store)) && (await tagSession(store, tags));
  if (!isReady && draft) returnDraft(store, workspaceId, draft);
  endWait?.();
  if (!isReady) return false;

  const { images, attachments } = options;
  const id = generateId();
  const line: ChatMessage = { id, role: "user", content: message, timestamp: Date.now(), attachments };
  const outgoing = { message, lineId: id, images, surface };
  if (get().isStreaming) {
    const runtimeId = get().activeSessionRuntimeId;
    const typed = draft ?? { text: message, attachments: [] };
    const steer: SentSteer = { line: { ...line, unsaid: true }, runtimeId, workspaceId, draft: typed };
    store.set({ messages: [...get().messages, steer.line] });
    await steerTurn(store, outgoing, steer);
  } else {
    get().addMessage(line);
    await openTurn(store, outgoing);
  }
  return true;
}

/** Attached files don't count: a C file would tag the session "include" and "define". */
function hashtagsOf(message: string): string[] {
  return (
    splitAttachedFiles(message)
      .text.match(HASHTAG)
      ?.map((tag) => tag.toLowerCase()) ?? []
  );
}

/** False when the user moved on meanwhile. */
async function tagSession(store: Store, tags: string[]): Promise<boolean> {
  const isCurrent = watchChat(store);
  const sessionFile = store.get().sessionState?.sessionFile;
  if (!sessionFile) return true;
  const failures: (string | undefined)[] = [];
  for (const tag of tags) failures.push(await store.get().addSessionTag(sessionIdFromPath(sessionFile), tag));
  if (!isCurrent()) return false;
  const failure = failures.find(Boolean);
  if (failure) addSystemLine(store, failure);
  return true;
}

async function steerTurn(
  store: Store,
  { message, lineId, images, surface }: Outgoing,
  steer: SentSteer,
): Promise<void> {
  const { bridge, memory } = store;
  const isCurrent = watchChat(store);
  memory.localEchoes.record(message);
  setSentSteers(store, [...memory.sentSteers, steer]);
  const reply = await bridge.commands
    .steer(message, images, surface)
    .catch((error): RpcResponse => ({ success: false, error: errorMessage(error) }));
  if (reply.withdrawn) return takeBackSteers(store, [steer]);
  const failure = promptRefusal(reply)?.reason;
  if (failure === undefined) {
    // The change of the queue is told only to whoever looks at that conversation.
    if (!isCurrent()) steer.queued = true;
  } else if (isCurrent()) {
    forgetSteers(store, [steer]);
    reportUnsent(store, lineId, failure);
  } else takeBackSteers(store, [steer]);
}

async function openTurn(store: Store, { message, lineId, images, surface }: Outgoing): Promise<void> {
  const { bridge, get, set, memory } = store;
  const isCurrent = watchChat(store);
  set(openedTurnState());
  // The list learns of a new session only when it is reloaded, and the first turn may take long.
  if (!isActiveSessionListed(get())) scheduleSessionListRefresh(store);

  const text = get().settings?.permissionMode === "plan-readonly" ? buildPlanningPrompt(message) : message;
  const prompt: SentPrompt = {
    generation: memory.sessionLoadGeneration,
    runsAtSend: memory.agentRunStarts,
    lineId,
  };
  // As the echo will be read.
  memory.localEchoes.record(stripInjectedPreamble(text));
  memory.latestPrompt = prompt;
  try {
    const reply = await bridge.commands.prompt(text, { images, conversation: surface }).finally(() => {
      prompt.replied = true;
    });
    if (isCurrent()) await settlePromptReply(store, prompt, reply);
  } catch (error) {
    if (!isCurrent()) return;
    reportUnsent(store, lineId, errorMessage(error));
    set(CLOSED_TURN);
  }
}

function reportUnsent(store: Store, lineId: string, reason: string): void {
  markNotInSession(store, lineId);
  addSystemLine(store, engineErrorText(reason));
}
