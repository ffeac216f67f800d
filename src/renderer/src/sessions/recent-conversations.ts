import type { SessionListEntry } from "@shared/sessions/types";

const RECENT_COUNT = 4;

function isWorthReopening(
  { sessionId, contentState }: SessionListEntry,
  archived: Record<string, number>,
): boolean {
  return !Object.hasOwn(archived, sessionId) && contentState !== "empty";
}

/** The first few of a newest-first list that are worth going back to. */
export function recentConversations(
  sessions: SessionListEntry[],
  archived: Record<string, number>,
): SessionListEntry[] {
  return sessions.filter((session) => isWorthReopening(session, archived)).slice(0, RECENT_COUNT);
}
