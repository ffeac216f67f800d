import type { OruStatus } from "@shared/engine/oru-status";
import type { SentMessage } from "@shared/engine/sent-message";
import type { EngineRights } from "@shared/permissions/engine-rights";

export type SessionActivity = "working" | "needs-approval" | "completed" | "failed";

/** The snapshot of one open conversation tab, pushed to the page on every change. */
export interface SessionRuntimeInfo extends OruStatus {
  runtimeId: string;
  workspaceId: string;
  /** Null until the engine reports a session file. */
  sessionPath: string | null;
  /** The engine's own id of the session. */
  sessionId: string | null;
  activity: SessionActivity | null;
  /** The activity "needs-approval", which outlasts the answer, is due to a question that no turn raised. */
  asksBetweenTurns?: boolean;
  /** What may outlast the turn that started it is under way: subagents, a workflow or a compaction. */
  worksInBackground?: boolean;
  /** Nothing but a compaction is under way, which uses no tools. */
  onlyCompacts?: boolean;
  /** A message waits for subagents or a workflow, which may still do what the user has forbidden since. */
  waitsForAgents?: boolean;
  /** A question of its engine waits for the user. */
  hasQuestion?: boolean;
  /** True only for the active runtime of the active workspace. */
  active: boolean;
  /** Why the engine refused a task's first prompt, or one while another tab was on view (possibly empty); gone with the next message or run. */
  promptRefusal?: string;
  /** How the engine ended, if that cut off the latest turn or lost a message; gone with the next message or run. */
  crashReport?: string;
  /** Those that it has yet to say, and those that go back to the composer, in the order in which they were sent. */
  messages?: SentMessage[];
  /** Those that the live engine obeys, whatever the user has chosen since it started. */
  rights?: EngineRights;
  /** Only in the last snapshot of a closed runtime. */
  closed?: boolean;
}

export interface SessionRuntimeCloseResult {
  runtimeId: string;
  workspaceId: string;
  sessionPath: string | null;
  /** The session file of the runtime that took over the active slot. */
  replacementSessionPath: string | null;
  /** There was no file, or it was proven to hold nothing but its header. */
  empty: boolean;
  /** The runtime began without a session file and was never bound to an existing one. */
  appCreated: boolean;
  deleted: boolean;
}

/** Only a live runtime owns an engine process. */
export function isLiveRuntime({ status }: Pick<OruStatus, "status">): boolean {
  return status === "starting" || status === "running";
}

/** The user is waiting on a turn of this runtime. */
export function isMidTurn({
  activity,
  asksBetweenTurns,
}: Pick<SessionRuntimeInfo, "activity" | "asksBetweenTurns">): boolean {
  return activity === "working" || (activity === "needs-approval" && !asksBetweenTurns);
}

/** Whoever ends its engine now cuts something off, and has to ask first. */
export function isWorking(
  runtime: Pick<SessionRuntimeInfo, "activity" | "asksBetweenTurns" | "worksInBackground" | "hasQuestion">,
): boolean {
  return isMidTurn(runtime) || runtime.worksInBackground === true || runtime.hasQuestion === true;
}
