import type { SessionListEntry } from "@shared/sessions/types";

const RECENT_COUNT = 4;

/** The first few of a newest-first list that are worth going back to. */
export function recentConversations(
  sessions: SessionListEntry[],
  archived: Record<string, number>,
): SessionListEntry[] {
  return sessions
    .filter(({ sessionId, contentState }) => !Object.hasOwn(archived, sessionId) && contentState !== "empty")
    .slice(0, RECENT_COUNT);
}
