import type { ExtensionUiRequest } from "./extension-ui";
import type { AgentMessage, ContentBlock, EngineToolCall, ToolOutput } from "./messages";
import type { OruStatus } from "./oru-status";
import type { EngineCommand, RpcResponse } from "./rpc";

export interface StreamedTextDelta {
  type: "text_delta" | "thinking_delta";
  delta?: string;
  contentIndex?: number;
  /** Stamped by the host: the UTF-16 code units of this kind that the message streamed before. */
  offset?: number;
}

export interface StreamedToolCallUpdate {
  type: "toolcall_start" | "toolcall_delta" | "toolcall_end";
  delta?: string;
  contentIndex?: number;
  toolCall?: EngineToolCall;
  partial?: { content?: ContentBlock[] };
}

export type AssistantMessageEvent =
  StreamedTextDelta | StreamedToolCallUpdate | { type: "text_end" | "thinking_end"; contentIndex?: number };

interface ToolExecution {
  toolCallId: string;
  toolName: string;
}

interface SessionRenamed {
  name?: string | null;
  title?: string | null;
  sessionId?: string;
}

/** The events the application reads. Engines send others too; they pass through and change nothing. */
export type RpcEvent =
  | { type: "agent_start" }
  | { type: "agent_end"; messages?: AgentMessage[] }
  | { type: "session_settled" }
  | { type: "agent_settled" }
  | { type: "turn_end"; message?: AgentMessage }
  /** `sentId` is stamped by the host: the user's own message that the engine says. */
  | { type: "message_start"; message?: AgentMessage; sentId?: string }
  | { type: "message_update"; assistantMessageEvent?: AssistantMessageEvent }
  | { type: "message_end"; message?: AgentMessage }
  | ({ type: "tool_execution_start"; args?: unknown } & ToolExecution)
  | ({ type: "tool_execution_update"; args?: unknown; partialResult?: ToolOutput } & ToolExecution)
  | ({ type: "tool_execution_end"; result?: ToolOutput; isError?: boolean } & ToolExecution)
  | { type: "queue_update"; steering?: string[]; followUp?: string[] }
  | { type: "compaction_start"; reason?: string }
  | { type: "compaction_end"; aborted?: boolean; result?: unknown }
  | { type: "auto_retry_start"; attempt?: number; maxAttempts?: number; errorMessage?: string }
  | { type: "auto_retry_end"; success?: boolean }
  | { type: "available_commands_update"; commands?: EngineCommand[] }
  | { type: "command_output"; text?: string }
  | { type: "prompt_result"; status?: string; error?: { message?: string } }
  | { type: "subagent_lifecycle"; payload?: unknown }
  | { type: "subagent_progress"; payload?: unknown }
  | { type: "config_update" }
  | ExtensionUiRequest
  | { type: "extension_error"; extensionPath?: string; error?: unknown }
  | ({ type: "session_info_changed" } & SessionRenamed)
  | ({ type: "session_info_update" } & SessionRenamed)
  // An answer that came after its request was given up.
  | (RpcResponse & { type: "response" });

/** Made by the host, never by an engine. */
export type StatusChangeEvent = { type: "status_change" } & OruStatus;

/** What the page hears of the active engine. */
export type AgentEvent = RpcEvent | StatusChangeEvent;

export type EventOfType<Type extends AgentEvent["type"]> = Extract<AgentEvent, { type: Type }>;
