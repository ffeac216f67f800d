import type { AgentEngineKind } from "@shared/engine/engine-kind";
import type { AgentMessage } from "@shared/engine/messages";
import type { RpcResponse } from "@shared/engine/rpc";

/** "empty" is proven: a header and metadata only. An "unknown" session may be hidden, never deleted. */
export type SessionContentState = "empty" | "non-empty" | "unknown";

/** What it takes to open a session. */
export interface SessionSummary {
  path: string;
  name: string | null;
  preview: string | null;
  /** The file name without its extension. */
  sessionId: string;
  projectPath: string;
  projectName: string;
}

/** One row of the session list. */
export interface SessionListEntry extends SessionSummary {
  /** The engine in whose store the file lies. */
  engine: AgentEngineKind;
  lastModified: number;
  messageCount: number;
  contentState: SessionContentState;
  /** The id in the file's header. */
  oruSessionId?: string;
}

export interface SessionRemoval {
  ok: boolean;
  method: "trash" | "unlink";
  error?: string;
}

export interface SessionDeleteResult extends SessionRemoval {
  /** The session that took over the workspace's active tab. */
  replacementSessionPath: string | null;
}

/** Session id to the time it was archived. */
export type ArchivedSessions = Record<string, number>;

/** Session id to its manual tags. */
export type SessionTags = Record<string, string[]>;

/** Session id to its one automatic tag. */
export type SessionAutoTags = Record<string, string>;

export interface SessionFileRef {
  sessionId: string;
  path: string;
}

/** A session's history as the page gets it: only the newest messages, each cut to a size it can show. */
export type MessagesResponse = RpcResponse<{
  messages?: AgentMessage[];
  truncatedFromStart?: boolean;
  totalMessageCount?: number;
}>;
