import type { InlineItem, PageBlock, PageDocument } from "./page-document";
import { type ContentReference, referenceIdentity } from "./workspace-references";

const MAX_SNIPPET_LENGTH = 240;
const MAX_PREVIEW_LENGTH = 20_000;
const MAX_PREVIEW_BLOCKS = 80;

/** The block's text and references; those of a table row by row. */
export function blockInline(block: PageBlock): InlineItem[] {
  if (block.type !== "table") return block.content;
  const cells = block.content.rows.flatMap((row) => row.cells);
  return cells.flatMap((cell) => (Array.isArray(cell) ? cell : cell.content));
}

export function inlineText(item: InlineItem): string {
  if (item.type === "reference") return item.props.label;
  return item.type === "text" ? item.text : item.content.map(({ text }) => text).join("");
}

export const blockText = (block: PageBlock): string => blockInline(block).map(inlineText).join("");

/** Every block before its children. */
export const flattenBlocks = <Block extends { children: Block[] }>(blocks: readonly Block[]): Block[] =>
  blocks.flatMap((block) => [block, ...flattenBlocks(block.children)]);

/** Stored as JSON text, so the order of the keys stays. */
export interface ReferenceOccurrence {
  blockId: string;
  /** The reference's place among all inline items of its block. */
  ordinal: number;
  snippet: string;
  target: ContentReference;
}

export function referenceOccurrences(document: PageDocument | null | undefined): ReferenceOccurrence[] {
  return flattenBlocks(document ?? []).flatMap((block) => {
    const snippet = blockText(block).slice(0, MAX_SNIPPET_LENGTH);
    return blockInline(block).flatMap((item, ordinal) =>
      item.type === "reference"
        ? [{ blockId: block.id, ordinal, snippet, target: referenceIdentity(item.props) }]
        : [],
    );
  });
}

/** The blocks that a reference means: all of a page, one block, or a heading with what stands under it. */
export function referenceBlocks(
  document: PageDocument,
  reference: ContentReference,
): PageBlock[] | undefined {
  const { targetKind, blockId } = reference;
  if (targetKind === "page") return document;
  const siblings = siblingsOf(document, blockId);
  const index = siblings.findIndex(({ id }) => id === blockId);
  const block = siblings[index];
  if (!block) return undefined;
  return targetKind === "section" ? sectionFrom(siblings, index) : [block];
}

/** The list that holds the block; empty when none does. */
function siblingsOf(blocks: PageBlock[], id: string): PageBlock[] {
  if (blocks.some((block) => block.id === id)) return blocks;
  for (const { children } of blocks) {
    const found = siblingsOf(children, id);
    if (found.length > 0) return found;
  }
  return [];
}

const levelOf = (block?: PageBlock) => (block?.type === "heading" ? block.props.level : undefined);

/** Ends before the next heading of the same or a higher rank. A heading without a level ends nothing, nor is ended. */
function sectionFrom(siblings: PageBlock[], index: number): PageBlock[] | undefined {
  const heading = siblings[index];
  if (heading?.type !== "heading") return undefined;
  const level = levelOf(heading) ?? 0;
  const end = siblings.findIndex((block, place) => place > index && (levelOf(block) ?? Infinity) <= level);
  return siblings.slice(index, end < 0 ? undefined : end);
}

/** As much of the blocks as a preview shows. A block that doesn't fit goes with its children. */
export function boundedReferenceDocument(blocks: PageBlock[]): {
  document: PageDocument;
  truncated: boolean;
} {
  let budget = MAX_PREVIEW_LENGTH;
  let count = 0;
  let truncated = false;

  const keep = (list: PageBlock[]): PageBlock[] =>
    list.flatMap((block) => {
      count++;
      const size = JSON.stringify({ ...block, children: [] }).length;
      if (count > MAX_PREVIEW_BLOCKS || size > budget) {
        truncated = true;
        return [];
      }
      budget -= size;
      return [{ ...block, children: keep(block.children) }];
    });

  return { document: keep(blocks), truncated };
}
