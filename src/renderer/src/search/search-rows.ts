import { collectionEntries } from "@renderer/frame/sidebar/navigation-entries";
import type { ContentSection } from "@renderer/navigation/navigation-target";
import type { ReferenceMatch } from "@shared/content/types";
import { type ContentReference, referenceIdentity } from "@shared/content/workspace-references";
import { t } from "@shared/i18n/translate";
import type { ZolModel } from "@shared/records/zol-model";
import { putFirst } from "@shared/util/put-first";
import { matchesTokens, searchedText } from "@shared/util/token-search";
import { Database, File, FileText, House, type LucideIcon, Settings } from "lucide-react";

const MAX_ROWS_WITH_QUERY = 100;
const MAX_ROWS_WITHOUT_QUERY = 6;
const KIND_ICONS = { records: Database, pages: FileText, files: File };

export const SEARCH_FILTERS = ["all", "records", "pages", "files"] as const;
export type SearchFilter = (typeof SEARCH_FILTERS)[number];

export interface SearchRow {
  key: string;
  title: string;
  detail: string;
  icon: LucideIcon;
  target: { reference: ContentReference } | { section: ContentSection; entityKey?: string };
}

const rowLimit = (query: string) => (query ? MAX_ROWS_WITH_QUERY : MAX_ROWS_WITHOUT_QUERY);

function kindOf({ authority, targetKind }: ContentReference): keyof typeof KIND_ICONS {
  if (authority === "zol") return "records";
  return targetKind === "file" ? "files" : "pages";
}

export function hitRows(hits: ReferenceMatch[], query: string, filter: SearchFilter): SearchRow[] {
  return hits
    .filter(({ reference }) => query || reference.targetKind === "page")
    .filter(({ reference }) => filter === "all" || kindOf(reference) === filter)
    .slice(0, rowLimit(query))
    .map(({ reference, label, breadcrumb }) => ({
      key: JSON.stringify(referenceIdentity(reference)),
      title: label,
      detail: breadcrumb || t(`workspaceSearch.${kindOf(reference)}`),
      icon: KIND_ICONS[kindOf(reference)],
      target: { reference },
    }));
}

type Place = Omit<SearchRow, "detail">;

function sectionPlace(section: ContentSection, title: string, icon: LucideIcon): Place {
  return { key: section, title, icon, target: { section } };
}

function collectionPlaces(model: ZolModel): Place[] {
  return collectionEntries(model).map(({ label, ...target }) => ({
    key: `nav:${target.entityKey}`,
    title: label,
    icon: Database,
    target,
  }));
}

/** Whoever has typed all of "trips" means the place, and need not wait for what else has the word. */
export const isCalled = (query: string, { title }: Pick<SearchRow, "title">): boolean =>
  searchedText(title) === searchedText(query);

export function goToRows(model: ZolModel | null, workspaceName: string, query: string): SearchRow[] {
  const places = [
    sectionPlace("home", t("workspaceHub.home"), House),
    ...(model ? collectionPlaces(model) : []),
    sectionPlace("pages", t("workspaceHub.pages"), FileText),
    sectionPlace("files", t("workspaceHub.files"), File),
    sectionPlace("settings", t("calm.settings"), Settings),
  ].filter(({ title }) => matchesTokens(query, [title]));
  return putFirst(places, (place) => isCalled(query, place)).map((place) => ({
    ...place,
    detail: workspaceName,
  }));
}
