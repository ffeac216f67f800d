import { type InlineItem, type PageBlock, validPageDocument } from "@shared/content/page-document";
import { blockInline, flattenBlocks, inlineText } from "@shared/content/reference-blocks";
import type { ContentPage } from "@shared/content/types";
import type { ShownReference } from "@shared/content/workspace-references";
import { searchedText } from "@shared/util/token-search";

/** What stands in a line in place of a reference. */
export type ReferenceWords = (reference: ShownReference) => string;

/** The cells of a table don't run together. */
export function lineText(block: PageBlock, wordsOf: ReferenceWords): string {
  const textOf = (items: InlineItem[]) =>
    items.map((item) => (item.type === "reference" ? wordsOf(item.props) : inlineText(item))).join("");
  if (block.type !== "table") return textOf(block.content).trim();
  const cells = block.content.rows.flatMap((row) => row.cells);
  const texts = cells.map((cell) => textOf(Array.isArray(cell) ? cell : cell.content));
  return texts.filter((text) => text.trim()).join(" ");
}

interface Line {
  block: PageBlock;
  /** With the words that are stored for its references. */
  label: string;
  /** The same, as searches compare it. */
  text: string;
  references: ShownReference[];
}

interface PageContent {
  lines: Line[];
  /** Of a page that has no blocks yet, as searches compare it. */
  text: string;
}

function readContent({ document, body }: ContentPage): PageContent {
  if (!validPageDocument(document)) return { lines: [], text: searchedText(body) };
  const lines = flattenBlocks(document).map((block) => {
    const label = lineText(block, (reference) => reference.label);
    const references = blockInline(block).flatMap((item) => (item.type === "reference" ? [item.props] : []));
    return { block, label, text: searchedText(label), references };
  });
  return { lines: lines.filter(({ label, references }) => label || references.length > 0), text: "" };
}

/** A local store replaces a page that changes, and keeps the others as they are. */
const known = new WeakMap<ContentPage, PageContent>();

export function contentOf(page: ContentPage): PageContent {
  const content = known.get(page) ?? readContent(page);
  known.set(page, content);
  return content;
}
