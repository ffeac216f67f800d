/*
 * Turns an agent's conversation into a bounded list of entries. sessionTranscript flattens the
 * messages of a session file, drops those without text and passes the rest to normalizeHistory,
 * which cuts long texts and limits both the number of entries and their total of characters. The
 * first user text is picked from the full list, so that limit can't remove it.
 */
import type { SessionEntry } from "@main/sessions/files/session-lines";
import { isObject, isString } from "@shared/util/guards";
import { listOf, stringOf } from "@shared/util/loose";
import type { WorkflowHistoryEntry } from "@shared/workflows/workflow-run";
import { MAX_ENTRY_CHARS, MAX_HISTORY_ENTRIES, MAX_TRANSCRIPT_CHARS } from "./limits";
import { booleanValue, boundedString, jsonText, present, stringValue } from "./values";

export interface PersistedSession {
  sessionName: string;
  history: WorkflowHistoryEntry[];
  /** The agent's prompt, which in a long session lies before the history's window. */
  firstUserText: string;
}

/**
 * An empty string counts as missing, so an empty role becomes "system" and an empty kind "text".
 */
function normalizeHistoryEntry(raw: Record<string, unknown>): WorkflowHistoryEntry {
  return present({
    role: stringValue(raw.role) ?? "system",
    kind: stringValue(raw.kind) ?? "text",
    text: boundedString(raw.text, MAX_ENTRY_CHARS) ?? "",
    id: stringValue(raw.id),
    timestamp: stringValue(raw.timestamp),
    toolName: stringValue(raw.toolName),
    path: stringValue(raw.path),
    diff: boundedString(raw.diff, MAX_ENTRY_CHARS),
    isError: booleanValue(raw.isError),
  });
}

export const entryChars = ({ text, diff = "" }: WorkflowHistoryEntry) => text.length + diff.length;

/** Consecutive entries from the oldest of the newest ones, as far as the budget of characters reaches. */
export function normalizeHistory(value: unknown): WorkflowHistoryEntry[] {
  const history: WorkflowHistoryEntry[] = [];
  let chars = 0;
  // The window is cut before non-objects are dropped, so those use up places in it too.
  for (const raw of listOf(value).slice(-MAX_HISTORY_ENTRIES).filter(isObject)) {
    const entry = normalizeHistoryEntry(raw);
    chars += entryChars(entry);
    // A total of exactly 160,000 still fits: eight entries of 20,000 are kept, and a ninth ends
    // the list, together with the newer ones behind it.
    if (chars > MAX_TRANSCRIPT_CHARS) break;
    history.push(entry);
  }
  return history;
}

const toolCallText = (block: Record<string, unknown>) =>
  block.type === "toolCall" ? jsonText(block, MAX_ENTRY_CHARS) : undefined;

function contentText(content: unknown): string {
  if (isString(content)) return content;
  // A block that gives no text turns into an empty list, which flatMap drops, so the join adds no
  // blank line.
  return listOf(content)
    .filter(isObject)
    .flatMap((block) => (stringOf(block.text) ?? stringOf(block.thinking) ?? toolCallText(block)) || [])
    .join("\n");
}

/** One entry for each block of an answer, and one for any other message. */
function messageEntries({ type, message, timestamp }: SessionEntry) {
  if (type !== "message" || !isObject(message)) return [];
  const { role, content, toolName } = message;
  if (role !== "assistant") {
    const kind = role === "toolResult" ? role : "text";
    // Undefined instead of false, so that the normalized entry has no such field.
    const isError = message.isError === true || undefined;
    return [{ role, kind, text: contentText(content), timestamp, toolName, isError }];
  }
  // A lone block is handled like a list of one.
  return [content]
    .flat()
    .filter(isObject)
    .map((block) => {
      const kind = block.type === "thinking" || block.type === "toolCall" ? block.type : "text";
      return {
        role,
        kind,
        text: toolCallText(block) ?? contentText([block]),
        timestamp,
        toolName: block.name,
      };
    });
}

export function sessionTranscript(entries: SessionEntry[]): Omit<PersistedSession, "sessionName"> {
  // Empty texts have to go before the window is cut, or they would take places among its 150.
  const all = entries
    .flatMap<{ role: unknown; text: string }>(messageEntries)
    .filter(({ text }) => text !== "");
  const firstUserText = all.find(({ role }) => role === "user")?.text.slice(0, MAX_ENTRY_CHARS) ?? "";
  return { history: normalizeHistory(all), firstUserText };
}
