import type { ShownWorkspace } from "@renderer/content/shown-workspace";
import { useZolModel } from "@renderer/records/use-zol-read";
import { isWorthReopening } from "@renderer/sessions/recent-conversations";
import { useAppStore } from "@renderer/store/app-store";
import { pathsEqual } from "@shared/files/path-compare";
import { useTranslation } from "react-i18next";
import { conversationRows, goToRows, hitRows, type SearchFilter, type SearchRow } from "./search-rows";
import type { ContentSearch } from "./use-content-search";

interface RowGroup {
  heading: string;
  rows: SearchRow[];
}

/** The groups that have rows. While the host has no content to search, the conversations take the hits' place. */
export function useRowGroups(
  workspace: ShownWorkspace,
  search: ContentSearch,
  query: string,
  filter: SearchFilter,
): RowGroup[] {
  const { t } = useTranslation();
  const model = useZolModel(workspace.id).value;
  const sessionList = useAppStore((state) => state.sessionList);
  const archived = useAppStore((state) => state.archivedSessions);
  const groups: RowGroup[] = [];

  if (search.state === "ready") {
    const heading = t(query ? "workspaceSearch.matches" : "workspaceSearch.pages");
    groups.push({ heading, rows: hitRows(search.items, query, filter) });
  } else if (search.state === "not-built" && filter === "all") {
    const sessions = sessionList.filter(
      (session) => isWorthReopening(session, archived) && pathsEqual(session.projectPath, workspace.path),
    );
    groups.push({ heading: t("workspaceHub.conversations"), rows: conversationRows(sessions, query) });
  }
  if (filter === "all")
    groups.push({ heading: t("workspaceSearch.goTo"), rows: goToRows(model, workspace.name, query) });
  return groups.filter(({ rows }) => rows.length > 0);
}
