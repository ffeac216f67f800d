// What the sessions view makes of the flat, newest-first list.
import { pathsEqual } from "@shared/files/path-compare";
import type { ArchivedSessions, SessionListEntry } from "@shared/sessions/types";
import { foundIn } from "@shared/util/token-search";

const UNKNOWN_PROJECT = "unknown";

export interface SessionGroup {
  /** The project's folder. */
  key: string;
  sessions: SessionListEntry[];
}

interface GroupingOptions {
  hidden?: ArchivedSessions;
  /** Only this project's sessions; none at all for null. */
  onlyFolder?: string | null;
}

const newestOf = ({ sessions }: SessionGroup) => Math.max(...sessions.map((row) => row.lastModified));

/** One group for each project, the most recently used first. */
export function groupSessions(
  sessions: readonly SessionListEntry[],
  { hidden = {}, onlyFolder }: GroupingOptions = {},
): SessionGroup[] {
  const inScope = (folder: string) =>
    onlyFolder === undefined || (onlyFolder !== null && pathsEqual(folder, onlyFolder));
  const groups = new Map<string, SessionGroup>();
  for (const session of sessions) {
    if (Object.hasOwn(hidden, session.sessionId) || !inScope(session.projectPath)) continue;
    const key = session.projectPath || UNKNOWN_PROJECT;
    const group = groups.get(key) ?? { key, sessions: [] };
    group.sessions.push(session);
    groups.set(key, group);
  }
  return [...groups.values()].sort((a, b) => newestOf(b) - newestOf(a));
}

export function searchGroups(groups: SessionGroup[], search: string): SessionGroup[] {
  if (!search.trim()) return groups;
  const textsOf = ({ name, projectName }: SessionListEntry) => [name, projectName];
  const idsOf = ({ sessionId, projectPath }: SessionListEntry) => [sessionId, projectPath];
  return groups
    .map(({ key, sessions }) => ({ key, sessions: foundIn(sessions, search, textsOf, idsOf) }))
    .filter(({ sessions }) => sessions.length > 0);
}

/** The groups that begin within so many rows, headings included, and how many rows are left for each. */
export function withinRows(groups: SessionGroup[], limit: number): { group: SessionGroup; rows: number }[] {
  let left = limit;
  return groups.flatMap((group) => {
    const rows = left - 1;
    left = rows - group.sessions.length;
    return rows >= 0 ? { group, rows } : [];
  });
}

/** Only then is a session's engine worth naming. */
export function hasMixedSessionEngines(sessions: readonly SessionListEntry[]): boolean {
  return new Set(sessions.map(({ engine }) => engine)).size > 1;
}
