// A page's document in few words.
import type { InlineItem, PageBlock, PageDocument } from "@shared/content/page-document";
import { blockText, flattenBlocks } from "@shared/content/reference-blocks";

/**
 * A plain string is one unstyled piece. A list can mix strings with finished items such as links.
 */
type Text = string | (string | InlineItem)[];

/**
 * Shared by the whole module and never reset, so block ids stay distinct across pages built in the
 * same process. They depend on the order in which blocks are built.
 */
let count = 0;
const newId = () => `block-${++count}`;

export const text = (words: string, styles: { bold?: true; italic?: true } = {}): InlineItem => ({
  type: "text",
  text: words,
  styles,
});

/**
 * Wrapping and flattening by one level gives strings and lists the same shape: "a" becomes ["a"],
 * and ["a", link] stays as it is. Strings then turn into text items, while finished items pass
 * through unchanged.
 */
const inline = (content: Text): InlineItem[] =>
  [content].flat().map((item) => (typeof item === "string" ? text(item) : item));

/**
 * Makes a new id and a new `children` list at each call, so no two blocks share them.
 */
const own = (content: Text) => ({ id: newId(), content: inline(content), children: [] });

export const paragraph = (content: Text): PageBlock => ({ type: "paragraph", props: {}, ...own(content) });
export const bullet = (content: Text): PageBlock => ({ type: "bulletListItem", props: {}, ...own(content) });
export const quote = (content: Text): PageBlock => ({ type: "quote", props: {}, ...own(content) });
export const heading = (content: Text): PageBlock => ({
  type: "heading",
  props: { level: 2 },
  ...own(content),
});
/**
 * Unticked unless told otherwise.
 */
export const check = (content: Text, checked = false): PageBlock => ({
  type: "checkListItem",
  props: { checked },
  ...own(content),
});

/** Each column has its width in pixels, or null. The first row is the head. */
export const table = (columnWidths: (number | null)[], ...rows: Text[][]): PageBlock => ({
  id: newId(),
  type: "table",
  props: {},
  content: {
    type: "tableContent",
    columnWidths,
    headerRows: 1,
    rows: rows.map((cells) => ({
      cells: cells.map((cell) => ({ type: "tableCell", props: {}, content: inline(cell) })),
    })),
  },
  children: [],
});

/** A link that shows what it leads to. */
export const pageLink = (storeId: string, pageId: string, label: string): InlineItem => ({
  type: "reference",
  props: {
    authority: "workspace-content",
    workspaceId: storeId,
    itemId: pageId,
    targetKind: "page",
    blockId: "",
    revision: 0,
    label,
    view: "inline",
  },
});

/** What search finds of a page. */
export const plainText = (document: PageDocument): string =>
  flattenBlocks(document).map(blockText).join("\n\n");
