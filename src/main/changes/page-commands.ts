import { randomUUID } from "node:crypto";
import { subtree } from "@main/content/commands/page-tree-commands";
import type { PageChange } from "@shared/changes/change-proposals";
import type { ContentCommand } from "@shared/content/content-command";
import { referenceOccurrences } from "@shared/content/reference-blocks";
import type { ContentPage } from "@shared/content/types";
import { referenceURL, type ZolReference } from "@shared/content/workspace-references";
import { writtenDocument } from "@shared/markdown/written-document";
import type { KnownMention } from "./blocks/page-mentions";
import { insist } from "./change-error";
import { readPageText } from "./page-text";

/** The store's command for a proposed page change, at the page's current revision. */
export async function pageCommand(
  change: PageChange,
  pages: ContentPage[],
  record: ZolReference | null,
  mentions: KnownMention[],
): Promise<ContentCommand> {
  const { title, document, parentId = null, beforeId = null } = change;
  if (change.action === "create") {
    insist(title, "invalid");
    const { body = "" } = change;
    return {
      type: "create-page",
      id: change.pageId ?? randomUUID(),
      parentId,
      title,
      body,
      document: document ?? (body ? await readPageText({ body, mentions }) : null),
      ...(record && { recordBinding: record }),
    };
  }

  const page = pages.find(({ id }) => id === change.pageId);
  insist(page, "missing");
  const { id, revision: expectedRevision, blocks } = page;
  insist((change.expectedRevision ?? expectedRevision) === expectedRevision, "conflict");
  switch (change.action) {
    case "update":
      return {
        type: "save-page",
        id,
        expectedRevision,
        title: title ?? page.title,
        ...(await writingOf(change, page, mentions)),
        blocks,
      };
    case "move":
      return { type: "move-page", id, expectedRevision, parentId, beforeId };
    case "bind":
      return { type: "bind-record", id, expectedRevision, reference: record };
    case "trash": {
      const inside = subtree(pages, id);
      return { type: "trash-page", id, expectedPages: revisionsOf(pages, (each) => inside.has(each.id)) };
    }
    case "restore": {
      const isInside = (each: ContentPage) => each.id === id || each.trashRootId === id;
      return { type: "restore-page", id, expectedPages: revisionsOf(pages, isInside) };
    }
  }
}

/**
 * A page shows its document rather than its text, so an old document would hide a new text. An agent may have left out the
 * address of a client whom the page mentions: its next text comes from this one, which must have it.
 */
async function writingOf({ body, document }: PageChange, page: ContentPage, mentions: KnownMention[]) {
  if (document !== undefined) return { body: body ?? page.body, document };
  if (body === undefined || isSameText(body, page.body)) return { body: page.body, document: page.document };
  const written = await readPageText({ page, body, mentions });
  const isTold = referenceOccurrences(written).every(({ target }) => body.includes(referenceURL(target)));
  return { body: written && !isTold ? writtenDocument(written) : body, document: written };
}

/** The editor ends a text with a line end, an agent doesn't. */
const isSameText = (one: string, other: string) => one.replace(/\n$/, "") === other.replace(/\n$/, "");

const revisionsOf = (pages: ContentPage[], isAffected: (page: ContentPage) => boolean) =>
  pages.filter(isAffected).map(({ id, revision }) => ({ id, revision }));
