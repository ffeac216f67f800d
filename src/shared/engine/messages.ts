// Messages as engines write them. Only what the application reads is named, and an engine may leave any of it out.

export interface PromptImage {
  type: "image";
  mimeType: string;
  /** Base64. */
  data: string;
}

export interface EngineToolCall {
  id?: string;
  name?: string;
  arguments?: unknown;
}

export type ContentBlock =
  | { type: "text"; text?: string }
  | { type: "thinking"; thinking?: string }
  | ({ type: "toolCall" } & EngineToolCall)
  | PromptImage;

export interface AgentMessage {
  /** "user", "assistant", "toolResult" or a role of the engine's own. */
  role?: string;
  id?: string;
  content?: string | ContentBlock[];
  timestamp?: number | string;
  model?: string;
  provider?: string;
  stopReason?: string;
  errorMessage?: string;
  [member: string]: unknown;
}

export interface ToolOutput {
  content?: ContentBlock[];
  details?: unknown;
}
