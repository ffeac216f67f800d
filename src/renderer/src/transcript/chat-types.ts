/** The display copy of a prompt's image. */
export interface MessageAttachment {
  kind: "image";
  name: string;
  mimeType: string;
  data: string;
}

export interface ChatToolCall {
  id: string;
  name: string;
  /** JSON text. */
  arguments: string;
  result?: string;
  isError?: boolean;
  isExecuting?: boolean;
  durationMs?: number;
}

/** One line of the chat. */
export interface ChatMessage {
  id: string;
  role: "user" | "assistant" | "system" | "toolResult";
  content: string;
  timestamp: number;
  attachments?: MessageAttachment[];
  /** User lines only: the engine refused the prompt or took it as a command, so the session doesn't hold it. */
  notInSession?: true;
  /** User lines only: typed into the running turn, whose engine has yet to say it. Such lines come last. */
  unsaid?: true;
  thinking?: string;
  /** The thinking was streamed live in this view. */
  initiallyShowThinking?: boolean;
  toolCalls?: ChatToolCall[];
  model?: string;
  provider?: string;
  /** The user stopped the answer. */
  stopped?: true;
  /** Tool results only: the call this line answers. */
  toolCallId?: string;
  toolName?: string;
  isError?: boolean;
}

/** A tool call of the running turn, not yet part of a message. */
export interface StreamingToolCall {
  name: string;
  /** The JSON text of the arguments, or as much of it as has streamed. */
  args: string;
  isExecuting: boolean;
  /** By `performance.now()`: the clock on the wall may be set meanwhile. */
  startedAt?: number;
  result?: string;
  isError?: boolean;
  durationMs?: number;
}

/** By tool-call id, in the order the calls began. */
export type StreamingToolCalls = ReadonlyMap<string, StreamingToolCall>;
