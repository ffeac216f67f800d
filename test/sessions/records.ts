import { mkdirSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { tempDir } from "@test/support/sandbox";

// Hand-made session files, for the shapes that no engine run would leave.

export const header = (fields = {}) => ({ type: "session", id: "uuid-1", cwd: "/work/app", ...fields });

export const rename = (name: unknown) => ({ type: "session_info", name });

export const message = (role: string, content: unknown, entry = {}, fields = {}) => ({
  type: "message",
  ...entry,
  message: { role, content, ...fields },
});

export const toolOutput = (bytes: number) => message("toolResult", "x".repeat(bytes));

/** A text is written as it is, anything else as JSON. The last line gets no line feed. */
export function sessionFile(records: unknown[], path = join(tempDir(), "session.jsonl")): string {
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(
    path,
    records.map((record) => (typeof record === "string" ? record : JSON.stringify(record))).join("\n"),
  );
  return path;
}
