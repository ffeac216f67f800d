/*
 * Collects the palette's rows that aren't commands from what was typed. Workspaces and sessions
 * are filtered from the store, and files come from a search that is debounced and can still be
 * under way, which searching tells the caller.
 */
import { useFileNameSearch } from "@renderer/files/use-file-name-search";
import { useAppStore } from "@renderer/store/app-store";
import { useMemo } from "react";
import { filterSessions, filterWorkspaces, type SwitcherItem } from "./switcher-items";

const FILE_SEARCH_DEBOUNCE_MS = 150;
const MAX_FILE_ROWS = 8;

/** Workspaces, sessions and files, in that order. A leading slash asks for commands only. */
export function useSwitcherItems(typed: string) {
  // For " /mod" this is true, the query becomes empty and no items are returned, whatever the file
  // search holds.
  const commandsOnly = typed.trimStart().startsWith("/");
  const query = commandsOnly ? "" : typed.trim();
  const workspaces = useAppStore((state) => state.workspaces);
  const sessionList = useAppStore((state) => state.sessionList);
  const { files, searching } = useFileNameSearch(query, FILE_SEARCH_DEBOUNCE_MS, MAX_FILE_ROWS);

  const items = useMemo((): SwitcherItem[] => {
    // Needed besides the empty query, which alone would still send the workspaces through their
    // filter.
    if (commandsOnly) return [];
    // Sessions are left out until something is typed.
    const sessions = query ? filterSessions(sessionList, query) : [];
    return [
      ...filterWorkspaces(workspaces, query).map((workspace) => ({ kind: "workspace", workspace }) as const),
      ...sessions.map((session) => ({ kind: "session", session }) as const),
      ...files.map((result) => ({ kind: "file", result }) as const),
    ];
  }, [commandsOnly, query, workspaces, sessionList, files]);
  return { items, searching };
}
