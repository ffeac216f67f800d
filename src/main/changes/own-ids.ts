import { randomUUID } from "node:crypto";
import type { ChangeGroupInput, PageChange, ProposedChange } from "@shared/changes/change-proposals";
import { joinTexts } from "@shared/content/join-texts";
import type { InlineItem, PageDocument } from "@shared/content/page-document";
import { flattenBlocks } from "@shared/content/reference-blocks";
import { parseReferenceURL } from "@shared/content/reference-links";
import type { ContentSnapshot } from "@shared/content/types";
import { type LocalReference, referenceURL } from "@shared/content/workspace-references";
import { isObject } from "@shared/util/guards";

/** Answers a new id for each that is given, always the same one, and leaves those alone that stand for something. */
function createRenaming(isKept: (id: string) => boolean) {
  const renamed = new Map<string, string>();
  return (id: string): string => {
    if (isKept(id)) return id;
    const own = renamed.get(id) ?? randomUUID();
    renamed.set(id, own);
    return own;
  };
}

/**
 * An agent's proposal with pages and blocks under ids of our own, and with its texts in as few parts as they show. Nobody
 * reads these in the review, and they go out with the changes: they could carry away what the agent has read.
 */
export function withOwnIds(
  groups: ChangeGroupInput[],
  { contentWorkspaceId, pages, items }: ContentSnapshot,
): ChangeGroupInput[] {
  const entries = new Set([...pages, ...items].map(({ id }) => id));
  const blocks = new Set(pages.flatMap(({ document }) => flattenBlocks(document ?? []).map(({ id }) => id)));
  const ofPage = createRenaming((id) => entries.has(id));
  const ofBlock = createRenaming((id) => id === "" || blocks.has(id));
  const isOfThisStore = (value: unknown): value is LocalReference =>
    isObject(value) && value.authority === "workspace-content" && value.workspaceId === contentWorkspaceId;
  const ofPlace = (id: string | null | undefined) => (id ? ofPage(id) : id);

  const ownReference = (target: LocalReference): LocalReference => ({
    ...target,
    itemId: ofPage(target.itemId),
    blockId: ofBlock(target.blockId),
  });

  /** A text's links become those of blocks. One that leads nowhere by now stays as the user knows it. */
  const ownText = (text: string): string =>
    text.replace(/oru-content:\/\/reference\/[\w/?=&-]+/g, (address) => {
      const target = parseReferenceURL(address);
      const isKept = !isOfThisStore(target) || pages.some(({ body }) => body.includes(address));
      return isKept ? address : referenceURL(ownReference(target));
    });

  const ownDocument = (document: PageDocument): PageDocument =>
    JSON.parse(JSON.stringify(document), (key, value) => {
      if (key === "id") return ofBlock(value);
      if (Array.isArray(value) && value.every(isObject)) return joinTexts(value as unknown as InlineItem[]);
      return isOfThisStore(value) ? ownReference(value) : value;
    });

  function ownChange(change: ProposedChange): ProposedChange {
    if (change.kind === "record") return change;
    const { pageId, parentId, beforeId, body, document } = change;
    return {
      ...change,
      ...(pageId !== undefined && { pageId: ofPage(pageId) }),
      ...(parentId !== undefined && { parentId: ofPlace(parentId) }),
      ...(beforeId !== undefined && { beforeId: ofPlace(beforeId) }),
      ...(body && { body: ownText(body) }),
      ...(document && { document: ownDocument(document) }),
    } as PageChange;
  }

  return groups.map((group) => ({ ...group, changes: group.changes.map(ownChange) }));
}
