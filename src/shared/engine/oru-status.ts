import type { AgentEngineKind } from "./engine-kind";

export type OruProcessStatus = "stopped" | "starting" | "running" | "error";

export type OruStartupPhase = "spawning" | "waiting-on-engine";

export interface OruStatus {
  status: OruProcessStatus;
  pid: number | null;
  /** Set in the status "error" only. */
  error: string | null;
  /** Absent in the replies to a stop and to the restart of a tab. */
  engine?: AgentEngineKind;
  /** Present only while a start attempt is under way. */
  startupPhase?: OruStartupPhase;
}

/** What the current assistant message has streamed so far. */
export interface StreamingTextSnapshot {
  content: string;
  thinking: string;
}

export type OruResolutionSource =
  | "override"
  | "bundled"
  | "npm-prefix"
  | "path"
  | "version-manager"
  | "common-location"
  | "quon"
  | "fallback";

export interface OruInstallation {
  kind: AgentEngineKind;
  path: string;
  source: OruResolutionSource;
}

/** The reply of the channels that stop an engine, or find none. */
export const STOPPED_STATUS: OruStatus = { status: "stopped", pid: null, error: null };
