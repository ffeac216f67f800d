import type { ContentPage } from "@shared/content/types";

/** The ids of the pages above one, the nearest first. A broken or circular chain ends it. */
export function pageAncestors(pages: readonly ContentPage[], selectedId: string): string[] {
  const shown = new Map(pages.filter(({ trashRootId }) => !trashRootId).map((page) => [page.id, page]));
  const ancestors: string[] = [];
  let parentId = shown.get(selectedId)?.parentId;
  while (parentId && parentId !== selectedId && shown.has(parentId) && !ancestors.includes(parentId)) {
    ancestors.push(parentId);
    parentId = shown.get(parentId)?.parentId;
  }
  return ancestors;
}

/** The branches that the user had open, and the way to the selected page. */
export function initialPageExpansion(
  pages: readonly ContentPage[],
  selectedId: string,
  saved: unknown,
): Set<string> {
  const parents = new Set(pages.flatMap(({ parentId, trashRootId }) => (trashRootId ? [] : parentId)));
  const opened = (Array.isArray(saved) ? saved : []).filter((id) => parents.has(id));
  return new Set([...opened, ...pageAncestors(pages, selectedId)]);
}

/** The page and all under it, in the order of the list, without what lies in the trash. */
export function pageBranch(pages: readonly ContentPage[], rootId: string): ContentPage[] {
  const branch = new Set([rootId]);
  const shown = pages.filter(({ trashRootId }) => !trashRootId);
  // A set also visits what is added on the way.
  for (const id of branch) for (const page of shown) if (page.parentId === id) branch.add(page.id);
  return shown.filter(({ id }) => branch.has(id));
}
