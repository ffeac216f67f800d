import { type LinkedPageTitles, withLinkedPageTitle } from "@renderer/records/linked-page-titles";
import type { FileCategory } from "@shared/content/content-model";
import type { ContentItem, LibraryEntry, PageSummary } from "@shared/content/types";
import type { TextKey } from "@shared/i18n/translate";
import { foundIn } from "@shared/util/token-search";

export const LIBRARY_FILTERS = {
  all: "contentLibrary.all",
  pages: "contentLibrary.pages",
  files: "contentLibrary.files",
  prompts: "contentLibrary.prompts",
  templates: "contentLibrary.templates",
  unfiled: "contentLibrary.unfiled",
  trash: "workspacePages.trash",
} as const satisfies Record<string, TextKey>;

export type LibraryFilter = keyof typeof LIBRARY_FILTERS;

export const PAGE_FILTERS: readonly LibraryFilter[] = ["pages", "templates", "prompts", "trash"];

export interface PageRow {
  kind: "page";
  store: LibraryEntry;
  /** Under the title of its record, if it has one. */
  content: PageSummary;
  trashed: boolean;
}

export interface FileRow {
  kind: "file";
  store: LibraryEntry;
  content: ContentItem;
  trashed: boolean;
}

export type LibraryRow = PageRow | FileRow;

export interface LibrarySearch {
  filter: LibraryFilter;
  query: string;
  /** Of files, where the user can choose it. */
  category: FileCategory | "";
  pagesOnly: boolean;
}

/** Whether the user can choose among the types of files. */
export const hasCategories = (filter: LibraryFilter): boolean => filter === "files" || filter === "unfiled";

function isPageShown({ content: page, trashed }: PageRow, { filter }: LibrarySearch): boolean {
  // Pages that went to the trash with another one come back with it.
  if (trashed && page.trashRootId !== page.id) return false;
  if (hasCategories(filter)) return false;
  if (filter === "prompts") return page.isPrompt;
  return filter !== "templates" || page.isTemplate;
}

function isFileShown({ content: file }: FileRow, search: LibrarySearch): boolean {
  const { filter, category, pagesOnly } = search;
  if (pagesOnly || filter === "pages" || filter === "prompts" || filter === "templates") return false;
  if (filter === "unfiled" && file.state !== "inbox") return false;
  return !hasCategories(filter) || !category || file.category === category;
}

/** What the library lists of these stores, the newest first. */
export function libraryRows(
  stores: readonly LibraryEntry[],
  titles: LinkedPageTitles,
  search: LibrarySearch,
): LibraryRow[] {
  const rows = stores.flatMap((store): LibraryRow[] => [
    ...store.pages.map((page) => ({
      kind: "page" as const,
      store,
      content: withLinkedPageTitle(store.id, page, titles),
      trashed: page.trashRootId !== null,
    })),
    ...store.files.map((content) => ({
      kind: "file" as const,
      store,
      content,
      trashed: content.trashed,
    })),
  ]);
  const shown = rows
    .filter((row) => row.trashed === (search.filter === "trash"))
    .filter((row) => (row.kind === "page" ? isPageShown(row, search) : isFileShown(row, search)))
    .sort((one, other) => other.content.updatedAt - one.content.updatedAt);
  return foundIn(shown, search.query, ({ kind, content }) =>
    kind === "page" ? [content.title, ...content.tags] : [content.name],
  );
}
