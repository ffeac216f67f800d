import { type AppLogEntry, isAppLogEntry } from "@shared/log/app-log-entry";
import { parseJson } from "@shared/util/json";

export function describeLogDetail(detail: unknown): string | undefined {
  if (detail === undefined || detail === null) return undefined;
  if (detail instanceof Error) return detail.stack || detail.message;
  if (typeof detail === "string") return detail;
  try {
    return JSON.stringify(detail) ?? plainText(detail);
  } catch {
    return plainText(detail);
  }
}

// Logging must never throw, and a record without a prototype has no conversion of its own.
function plainText(value: unknown): string {
  try {
    return String(value);
  } catch {
    return Object.prototype.toString.call(value);
  }
}

/** The valid entries of a log file; half a line left by a crash, or a hand edit, is skipped. */
export function parseLogLines(text: string): AppLogEntry[] {
  return text
    .split("\n")
    .filter((line) => line.trim())
    .map(parseJson)
    .filter(isAppLogEntry);
}

export function formatLogLines(entries: AppLogEntry[]): string {
  return entries.map((entry) => `${JSON.stringify(entry)}\n`).join("");
}
