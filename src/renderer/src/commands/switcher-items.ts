/*
 * Defines the palette's rows for workspaces, sessions and files, gives each a key, and filters the
 * first two by what was typed. Files aren't filtered here; their rows wrap a search result as it
 * is.
 */
import type { FileSearchResult } from "@shared/files/types";
import type { SessionListEntry } from "@shared/sessions/types";
import { foundIn } from "@shared/util/token-search";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";

const MAX_SESSION_ROWS = 8;

/** A row of the palette that leads somewhere instead of running a command. */
export type SwitcherItem =
  | { kind: "workspace"; workspace: WorkspaceRecord }
  | { kind: "session"; session: SessionListEntry }
  | { kind: "file"; result: FileSearchResult };

/**
 * The prefix keeps the kinds apart: a session and a file with the same path still get different
 * keys in the one list.
 */
export function switcherKey(item: SwitcherItem): string {
  if (item.kind === "workspace") return `ws:${item.workspace.id}`;
  return item.kind === "session" ? `session:${item.session.path}` : `file:${item.result.path}`;
}

export function filterWorkspaces(workspaces: readonly WorkspaceRecord[], query: string): WorkspaceRecord[] {
  return foundIn(
    workspaces,
    query,
    ({ name }) => [name],
    ({ path }) => [path],
  );
}

export function filterSessions(
  sessions: readonly SessionListEntry[],
  query: string,
  limit = MAX_SESSION_ROWS,
): SessionListEntry[] {
  const textsOf = ({ name, preview, projectName }: SessionListEntry) => [name, preview, projectName];
  // The limit is applied after the search, so it cuts the matches and not the sessions looked
  // through: of 20 matches, the first 8 are kept.
  return foundIn(sessions, query, textsOf).slice(0, limit);
}
