import { accepts, boundedList } from "@shared/util/shapes";
import * as z from "zod/mini";
import { localId as id } from "./content-id";

/** To this number a store takes new pages. */
export const MAX_PAGES = 200;
/** A store of an older version may hold more: each of its notes, up to 1,000, has become a page. */
export const MAX_STORED_PAGES = MAX_PAGES + 1_000;
/** How many pages a chain may have, from a page up to its top-level page. */
const MAX_CHAIN = 16;

const treePage = z.object({ id, parentId: z.nullable(id), trashRootId: z.optional(z.nullable(id)) });

type TreePage = z.infer<typeof treePage>;

const isPageList = accepts(boundedList(treePage, MAX_STORED_PAGES));

/** Every page hangs on a top-level one, and lies in the trash exactly when the page above it does or it was put there. */
export function validPageTree(pages: unknown): boolean {
  if (!isPageList(pages)) return false;
  const byId = new Map(pages.map((page) => [page.id, page]));
  return byId.size === pages.length && pages.every((page) => hasPlace(page, byId));
}

function hasPlace({ id, parentId, trashRootId }: TreePage, byId: Map<string, TreePage>): boolean {
  const chain = chainOf(id, byId);
  if (!chain) return false;
  if (trashRootId) return chain.includes(trashRootId) && byId.get(trashRootId)?.trashRootId === trashRootId;
  return !parentId || !byId.get(parentId)?.trashRootId;
}

/** The ids from a page up to its top-level page; nothing for a chain that is broken, closed or too long. */
function chainOf(id: string, byId: Map<string, TreePage>): string[] | undefined {
  const chain: string[] = [];
  for (let next: string | null = id; next !== null; ) {
    const page = byId.get(next);
    if (!page || chain.length === MAX_CHAIN) return undefined;
    chain.push(page.id);
    next = page.parentId;
  }
  return chain;
}
