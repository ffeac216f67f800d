import type { ChatMessage, ChatToolCall } from "@renderer/transcript/chat-types";
import { toolCallFile } from "@renderer/transcript/tool-arguments";
import { resultFoldsIntoBadge } from "@renderer/transcript/tool-kind";
import { t as pageTranslate, type Translate } from "@shared/i18n/translate";
import { groupTitle } from "../tools/tool-labels";

const MIN_GROUP_TOOL_CALLS = 2;

export interface PreparedMessage extends ChatMessage {
  /** Results only: the file or folder that the call worked on. */
  toolFile?: string;
  /** Results only, and only when the call was one of several in its message. */
  toolCallArguments?: string;
}

export type ChatRenderItem =
  | { kind: "message"; message: PreparedMessage }
  | { kind: "toolGroup"; id: string; title: string; messages: PreparedMessage[] };

interface IndexedCall {
  call: ChatToolCall;
  sharesMessage: boolean;
}

const derivations = new WeakMap<ChatMessage, { from: unknown[]; prepared: PreparedMessage[] }>();

/** The same sources give the very same records, so that a new message redraws no earlier bubble. */
function derive(message: ChatMessage, from: unknown[], prepare: () => PreparedMessage[]): PreparedMessage[] {
  const known = derivations.get(message);
  if (known?.from.every((source, index) => source === from[index])) return known.prepared;
  const prepared = prepare();
  derivations.set(message, { from, prepared });
  return prepared;
}

function withResult(call: ChatToolCall, result: ChatMessage | undefined): ChatToolCall {
  if (!result) return call;
  return {
    ...call,
    isError: call.isError ?? result.isError ?? false,
    result: resultFoldsIntoBadge(call.name) ? (call.result ?? result.content) : undefined,
  };
}

function prepareAnswer(message: ChatMessage, results: (ChatMessage | undefined)[]): PreparedMessage[] {
  const toolCalls = message.toolCalls?.map((call, index) => withResult(call, results[index]));
  const answer = results.some(Boolean) ? { ...message, toolCalls } : message;
  if (isToolActivity(message)) return [answer];
  return [
    { ...answer, toolCalls: undefined, stopped: undefined },
    { ...answer, id: `${message.id}::tools`, content: "", thinking: undefined, attachments: undefined },
  ];
}

function prepareResult(message: ChatMessage, { call, sharesMessage }: IndexedCall): PreparedMessage[] {
  if (resultFoldsIntoBadge(call.name)) return [];
  const toolFile = toolCallFile(call.name, call.arguments) ?? undefined;
  return [
    {
      ...message,
      toolName: call.name,
      toolFile,
      toolCallArguments: sharesMessage ? call.arguments : undefined,
    },
  ];
}

/** Pairs results with their calls, and parts an answer's prose from its tool work. */
export function prepareChatMessages(messages: ChatMessage[]): PreparedMessage[] {
  const calls = new Map<string | undefined, IndexedCall>();
  const results = new Map<string, ChatMessage>();
  for (const message of messages) {
    const { role, toolCalls = [], toolCallId } = message;
    for (const call of toolCalls) calls.set(call.id, { call, sharesMessage: toolCalls.length > 1 });
    if (role === "toolResult" && toolCallId && !results.has(toolCallId)) results.set(toolCallId, message);
  }

  return messages.flatMap((message) => {
    if (message.role === "assistant" && message.toolCalls?.length) {
      const answers = message.toolCalls.map(({ id }) => results.get(id));
      return derive(message, answers, () => prepareAnswer(message, answers));
    }
    const answered = message.role === "toolResult" ? calls.get(message.toolCallId) : undefined;
    return answered ? derive(message, [answered.call], () => prepareResult(message, answered)) : message;
  });
}

export function isToolActivity({ role, content }: ChatMessage): boolean {
  return role === "toolResult" || (role === "assistant" && !/\S/.test(content));
}

const messageItem = (message: PreparedMessage): ChatRenderItem => ({ kind: "message", message });

function foldRun(run: PreparedMessage[], t: Translate): ChatRenderItem[] {
  const calls = run.flatMap((message) => message.toolCalls ?? []);
  if (calls.length < MIN_GROUP_TOOL_CALLS) return run.map(messageItem);
  return [{ kind: "toolGroup", id: `group-${run[0]?.id}`, title: groupTitle(calls, t), messages: run }];
}

/** Folds each run of tool work into one item. The running turn stays unfolded until it ends. */
export function groupToolMessages(
  messages: PreparedMessage[],
  t: Translate = pageTranslate,
  isStreaming = false,
): ChatRenderItem[] {
  const liveBoundary = isStreaming
    ? messages.findLastIndex(({ role, unsaid }) => role === "user" && !unsaid)
    : messages.length;
  const items: ChatRenderItem[] = [];
  let run: PreparedMessage[] = [];
  for (const [index, message] of messages.entries()) {
    if (index < liveBoundary && isToolActivity(message)) {
      run.push(message);
    } else {
      items.push(...foldRun(run, t), messageItem(message));
      run = [];
    }
  }
  return [...items, ...foldRun(run, t)];
}

export function messagesOf(item: ChatRenderItem): PreparedMessage[] {
  return item.kind === "message" ? [item.message] : item.messages;
}

/** The message to name a run after, when one model did all of it. */
export function soleAuthor(messages: ChatMessage[]): ChatMessage | undefined {
  const [first, ...others] = messages.filter(({ role, model }) => role === "assistant" && model);
  return others.every(({ model, provider }) => model === first?.model && provider === first?.provider)
    ? first
    : undefined;
}
