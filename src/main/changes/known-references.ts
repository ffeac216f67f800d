/*
 * Checks the references in proposed page changes before they are let through. It gathers them from
 * each change's document or text, drops those that the given pages already hold, and looks up the
 * rest in the records or in the personal store. A failed lookup isn't caught here, so it fails the
 * check as a whole.
 */
import { lookAt } from "@main/content/store/look-at";
import type { ChangeGroupInput } from "@shared/changes/change-proposals";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import { flattenBlocks, referenceOccurrences } from "@shared/content/reference-blocks";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import {
  type ContentReference,
  referenceURL,
  zolRecordReference,
} from "@shared/content/workspace-references";
import { mapWithConcurrency } from "@shared/util/concurrency";
import { insist } from "./change-error";
import type { ChangeScope, ChangeServices } from "./change-scope";
import { readPageText } from "./page-text";

const READS_AT_ONCE = 4;

/**
 * The JSON text serves as a key, since a map would compare the target objects by identity. Equal
 * targets therefore fall together only if their properties stand in the same order.
 */
const targetsIn = (document: ContentPage["document"] | undefined): [string, ContentReference][] =>
  referenceOccurrences(document).map(({ target }) => [JSON.stringify(target), target]);

/**
 * Refuses references out of the store that lead nowhere. An address looks like any other, so one that an agent made up could
 * carry away what it has read.
 */
export async function checkReferences(
  { records, stores }: ChangeServices,
  scope: ChangeScope,
  groups: ChangeGroupInput[],
  pages: ContentPage[],
): Promise<void> {
  const known = new Map(pages.flatMap(({ document }) => targetsIn(document)));
  // The bodies count too, as an address may stand in a page's text without being a reference in
  // its document.
  const isKnown = (key: string, target: ContentReference) =>
    known.has(key) || pages.some(({ body }) => body.includes(referenceURL(target)));
  const proposed = new Map<string, ContentReference>();
  for (const change of groups.flatMap(({ changes }) => changes)) {
    if (change.kind !== "page") continue;
    const { pageId, body, document } = change;
    const page = pages.find(({ id }) => id === pageId);
    // A document goes before a body. A change with neither, such as one that only moves a page,
    // has nothing to read.
    const written = document ?? (body ? await readPageText({ page, body }) : null);
    for (const [key, target] of targetsIn(written)) proposed.set(key, target);
  }
  const unknown = [...proposed].flatMap(([key, target]) => (isKnown(key, target) ? [] : target));
  await mapWithConcurrency(unknown, READS_AT_ONCE, async (target) => {
    // The record itself isn't used: the read only has to succeed.
    if (target.authority === "zol")
      await scope.during(records.record(scope.workspaceId, zolRecordReference(target)));
    else if (target.workspaceId !== scope.contentAuthority) {
      // The agent also reads the user's own documents.
      const own = await stores.store(PERSONAL_CONTENT_WORKSPACE_ID, scope.workspaceId);
      insist(isIn(await scope.during(lookAt(own)), target), "missing");
    }
  });
}

function isIn({ contentWorkspaceId, pages, items }: ContentSnapshot, target: ContentReference): boolean {
  const { workspaceId, itemId, blockId } = target;
  const page = pages.find(({ id }) => id === itemId);
  // With a block id, the block must stand in that very page's document. Without one, a page or an
  // item of that id is enough.
  const isThere = blockId
    ? flattenBlocks(page?.document ?? []).some(({ id }) => id === blockId)
    : page !== undefined || items.some(({ id }) => id === itemId);
  return workspaceId === contentWorkspaceId && isThere;
}
