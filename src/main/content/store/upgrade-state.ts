import type { ContentItem, ContentPage, ContentSnapshot } from "@shared/content/types";

const pageDefaults = (): Partial<ContentPage> => ({
  libraryBinding: null,
  operational: null,
  recordBinding: null,
  trashRootId: null,
  source: null,
  queryViews: [],
  tags: [],
  format: "page-json",
  isPrompt: false,
  isTemplate: false,
  createdAt: 0,
});

const itemDefaults = ({ type, updatedAt }: ContentItem): Partial<ContentItem> => ({
  createdAt: updatedAt,
  trashed: false,
  category: type === "confirmation" ? "confirmation" : "other",
});

/** Leaves a record alone that has every field, since a shared page can't be written to. */
function fill<Fields extends object>(record: Fields, defaults: Partial<Fields>): void {
  for (const field of Object.keys(defaults) as (keyof Fields)[]) {
    const value = record[field] ?? defaults[field];
    if (value !== undefined && value !== record[field]) record[field] = value;
  }
}

/** Gives the records of older versions the fields that were added since, in place. */
export function upgradeState(state: ContentSnapshot): ContentSnapshot {
  const { page, pageFileState } = state;
  state.pages ??= page
    ? [{ ...page, parentId: null, document: null, fileState: pageFileState ?? "ready" }]
    : [];
  fill(state, { savedViews: [], recordPins: [] });
  for (const entry of state.pages) {
    fill(entry, pageDefaults());
    fill(entry, { updatedAt: entry.createdAt });
  }
  for (const item of state.items) fill(item, itemDefaults(item));
  state.page = state.pages.find(({ id }) => id === "home") ?? null;
  state.pageFileState = state.page?.fileState ?? "ready";
  return state;
}
