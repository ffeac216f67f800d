import { isString } from "@shared/util/guards";
import { recordOfType } from "./session-records";

/** A name, null when a record cleared it, undefined without a record. Only a record outranks an earlier name. */
export type NameState = string | null | undefined;

function nameFromLine(line: string, type: string, field: string): NameState {
  const record = recordOfType(line, type);
  if (!record) return undefined;
  const name = record[field];
  return (isString(name) && name.trim()) || null;
}

/** A rename, which Oru appends. */
export const sessionInfoNameFromLine = (line: string) => nameFromLine(line, "session_info", "name");

/** The title slot, which Quon rewrites in the first line. */
export const titleNameFromLine = (line: string) => nameFromLine(line, "title", "title");

/** The workflow extension keeps its agents' sessions among the user's, each named after its run and its agent. */
export const agentSessionPrefix = (runId: string) => `workflow:${runId} `;

const AGENT_SESSION_NAME = /^workflow:\S+ /;

export const isAgentSessionName = (name: string | null) => name !== null && AGENT_SESSION_NAME.test(name);
