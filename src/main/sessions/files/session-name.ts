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
