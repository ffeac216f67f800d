import { type ReferenceOccurrence, referenceOccurrences } from "@shared/content/reference-blocks";
import type { ContentPage } from "@shared/content/types";
import type { ContentReference } from "@shared/content/workspace-references";
import type { Database } from "better-sqlite3";
import { readState } from "./state";
import type { StoreContext } from "./store-context";

/** One more than is ever shown, to tell that there are more. */
const MAX_REFERENCES = 201;

export type PageReference = ReferenceOccurrence & { pageId: string };

/** By the page, which is replaced when it changes. */
const occurrences = new WeakMap<ContentPage, ReferenceOccurrence[]>();

function occurrencesIn(page: ContentPage): ReferenceOccurrence[] {
  const found = occurrences.get(page) ?? referenceOccurrences(page.document);
  occurrences.set(page, found);
  return found;
}

/** Lists anew which page points where; pages in the trash point nowhere. */
export function indexReferences(db: Database, pages: ContentPage[]): void {
  db.prepare("DELETE FROM page_references").run();
  const insert = db.prepare(
    `INSERT INTO page_references (source, block, ordinal, workspace, item, target_block, data)
     VALUES (?, ?, ?, ?, ?, ?, ?)`,
  );
  for (const page of pages) {
    const { id, trashRootId } = page;
    if (trashRootId) continue;
    for (const occurrence of occurrencesIn(page)) {
      const { blockId, ordinal, target } = occurrence;
      const { workspaceId, itemId, blockId: targetBlock } = target;
      insert.run(id, blockId, ordinal, workspaceId, itemId, targetBlock, JSON.stringify(occurrence));
    }
  }
}

/** The places that point at a page, file or record, or, when `target` names a block, at that block. */
export function referencesTo(store: StoreContext, target: ContentReference): PageReference[] {
  // A damaged store must not answer that nothing points here.
  readState(store);
  const { workspaceId, itemId, blockId } = target;
  const rows =
    store.db
      ?.prepare<unknown[], { source: string; data: string }>(
        `SELECT source, data FROM page_references
         WHERE workspace = ? AND item = ? AND (? = '' OR target_block = ?) LIMIT ?`,
      )
      .all(workspaceId, itemId, blockId, blockId, MAX_REFERENCES) ?? [];
  return rows
    .map(({ source, data }): PageReference => ({ ...JSON.parse(data), pageId: source }))
    .filter((reference) => isSameAuthority(reference.target, target));
}

function isSameAuthority(left: ContentReference, right: ContentReference): boolean {
  if (left.authority !== "zol" || right.authority !== "zol") return left.authority === right.authority;
  return left.authorityId === right.authorityId && left.entity === right.entity;
}
