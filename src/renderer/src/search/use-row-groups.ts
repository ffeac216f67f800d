import type { ShownWorkspace } from "@renderer/content/shown-workspace";
import { useZolModel } from "@renderer/records/use-zol-read";
import { useTranslation } from "react-i18next";
import { goToRows, hitRows, type SearchFilter, type SearchRow } from "./search-rows";
import type { ContentSearch } from "./use-content-search";

interface RowGroup {
  heading: string;
  rows: SearchRow[];
}

/** The groups that have rows. */
export function useRowGroups(
  workspace: ShownWorkspace,
  search: ContentSearch,
  query: string,
  filter: SearchFilter,
): RowGroup[] {
  const { t } = useTranslation();
  const model = useZolModel(workspace.id).value;
  const groups: RowGroup[] = [];

  if (search.state === "ready") {
    const heading = t(query ? "workspaceSearch.matches" : "workspaceSearch.pages");
    groups.push({ heading, rows: hitRows(search.items, query, filter) });
  }
  if (filter === "all")
    groups.push({ heading: t("workspaceSearch.goTo"), rows: goToRows(model, workspace.name, query) });
  return groups.filter(({ rows }) => rows.length > 0);
}
