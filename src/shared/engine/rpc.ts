/*
 * Types the commands an engine accepts and the responses it gives. A command's `type` is the key
 * that joins the two: ResponseTo looks it up in RpcResults to type `data`, and falls back to a
 * loose record for a command without an entry. Nothing is checked at run time, so the many
 * optional fields oblige a reader to handle their absence.
 */
import type { AgentMessage, PromptImage } from "./messages";

export interface EngineModel {
  provider: string;
  id: string;
  name?: string;
  reasoning?: boolean;
  contextWindow?: number;
  thinking?: { efforts?: string[] };
  /**
   * Lets further fields of the engine through, typed as unknown, so they must be narrowed before
   * use.
   */
  [member: string]: unknown;
}

export interface SessionState {
  sessionFile?: string;
  sessionId?: string;
  sessionName?: string | null;
  model?: EngineModel | null;
  thinkingLevel?: string;
  /**
   * Absent means unknown, not idle: reportsNoAgentRun accepts nothing but an explicit false.
   */
  isStreaming?: boolean;
  isCompacting?: boolean;
  messageCount?: number;
  dumpTools?: { name: string }[];
}

export interface SessionStats {
  cost?: number;
  /**
   * Null in `tokens` or `percent` is a missing figure, distinct from 0, and can occur although the
   * window's size is given.
   */
  contextUsage?: { tokens: number | null; contextWindow: number; percent: number | null };
}

/** One entry of an engine's command catalogue. */
export interface EngineCommand {
  name?: string;
  description?: string;
  source?: string;
  path?: string;
  sourceInfo?: { source?: string };
}

/**
 * The commands that carry a `message`, named apart so that a function can accept just these.
 * `follow_up` takes no images, and `streamingBehavior` belongs to `prompt`.
 */
export type ConversationCommand =
  | { type: "prompt"; message: string; images?: PromptImage[]; streamingBehavior?: string }
  | { type: "steer"; message: string; images?: PromptImage[] }
  | { type: "follow_up"; message: string };

export type RpcCommand =
  | ConversationCommand
  | { type: "get_state" }
  | { type: "abort" }
  | { type: "bash"; command: string }
  | { type: "abort_bash" }
  | { type: "get_messages" }
  | { type: "get_session_stats" }
  | { type: "set_session_name"; name: string }
  | { type: "export_html"; outputPath?: string }
  | { type: "get_fork_messages" }
  | { type: "fork" | "branch"; entryId?: string }
  | { type: "clone" }
  | { type: "compact"; customInstructions?: string }
  | { type: "set_model"; provider: string; modelId: string }
  | { type: "cycle_model" }
  | { type: "get_available_models" }
  | { type: "set_thinking_level"; level: string }
  | { type: "cycle_thinking_level" }
  | { type: "get_commands" | "get_available_commands" }
  | { type: "set_subagent_subscription"; level: "progress" }
  | { type: "get_subagents" }
  | { type: "get_subagent_messages"; subagentId: string; fromByte: number }
  | { type: "negotiate_protocol"; protocolVersion: number };

/** A refusal (`success` false, with the reason in `error`) is a result, not a failure. */
export interface RpcResponse<Data = Record<string, unknown>> {
  type?: "response";
  id?: string;
  command?: string;
  success: boolean;
  /**
   * Not tied to `success` by the type: checking that flag doesn't narrow `data`, so readers still
   * need `data?.`.
   */
  data?: Data;
  error?: string;
  /** Said by the host: the command was taken back before it reached the engine. */
  withdrawn?: true;
}

/** The `data` of the commands whose result is read. */
interface RpcResults {
  get_state: SessionState;
  /**
   * promptRanWithoutAgent takes an explicit false as a local command; a response that leaves the
   * field out counts as a normal prompt.
   */
  prompt: { agentInvoked?: boolean };
  bash: { output?: string; exitCode?: number | null; cancelled?: boolean };
  get_messages: { messages?: AgentMessage[] };
  get_session_stats: SessionStats;
  export_html: { path?: string };
  get_fork_messages: { messages?: { entryId?: string; id?: string; text?: string; content?: string }[] };
  fork: { text?: string; cancelled?: boolean };
  /**
   * Refers to the entry of `fork`, so a change there reaches `branch` and `clone` as well.
   */
  branch: RpcResults["fork"];
  clone: RpcResults["fork"];
  get_available_models: { models?: EngineModel[] };
  /**
   * An entry may be a bare string instead of an object, so test for that before reading `name`.
   */
  get_commands: { commands?: (EngineCommand | string)[] };
  get_available_commands: RpcResults["get_commands"];
  get_subagents: { subagents?: unknown[] };
  get_subagent_messages: { messages?: AgentMessage[]; nextByte?: number; reset?: boolean };
}

/** The response to a command of the given type. */
export type ResponseTo<Type extends RpcCommand["type"]> = RpcResponse<
  Type extends keyof RpcResults ? RpcResults[Type] : Record<string, unknown>
>;
