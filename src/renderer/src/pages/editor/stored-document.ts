import { withoutNamesOutside } from "@shared/content/nameless-references";
import type { PageBlock, PageDocument, TableContent } from "@shared/content/page-document";
import { blockText, flattenBlocks, inlineText } from "@shared/content/reference-blocks";
import { MAX_TABLE_CELLS } from "@shared/markdown/parse-cost";
import { rectangular } from "@shared/markdown/table-grid";
import type { EditorBlock, PartialEditorBlock } from "./editor-schema";
import { normaliseBlock, normaliseDocument } from "./normalise-document";

/** In the place of a table that is too much for the editor. */
function tableText({ rows }: TableContent): string {
  const textOf = (cell: (typeof rows)[number]["cells"][number]) =>
    (Array.isArray(cell) ? cell : cell.content).map(inlineText).join("");
  return rows.map(({ cells }) => `| ${cells.map(textOf).join(" | ")} |`).join("\n");
}

/**
 * The document in a form that the editor opens: there, code holds plain text, and tables are rectangles. Those beyond
 * the cells that it can show stand there as text, and stay tables in the store until the user changes them.
 */
export function editorBlocks(document: PageDocument): PartialEditorBlock[] {
  let cells = 0;
  function openTable(table: TableContent) {
    const content = rectangular(table);
    const size = content.rows.length * Math.max(...content.rows.map((row) => row.cells.length));
    if (cells + size > MAX_TABLE_CELLS)
      return { type: "codeBlock", props: { language: "" }, content: tableText(table) };
    cells += size;
    return { content };
  }
  function open(block: PageBlock): PartialEditorBlock {
    const content = block.type === "codeBlock" ? blockText(block) : block.content;
    const own = block.type === "table" ? openTable(block.content) : { content };
    return { ...block, ...own, children: block.children.map(open) } as PartialEditorBlock;
  }
  return document.map(open);
}

/**
 * Reads the editor's blocks as a document to store. The editor drops a few things that a stored page may have. Where
 * a block still reads as it did when it was `opened`, the user left it alone, and it stays as it was stored. `sharedStore` is
 * the page's own, where others read it.
 */
export function createDocumentReader(
  stored: PageDocument,
  opened: readonly EditorBlock[],
  sharedStore?: string,
) {
  const originals = new Map(flattenBlocks(stored).map((block) => [block.id, block]));
  const openedBlocks = new Map(flattenBlocks(opened).map((block) => [block.id, block]));
  /** The editor gives the same object for a block until it changes. */
  const known = new WeakMap<EditorBlock, PageBlock[]>();

  function restored(block: EditorBlock): PageBlock[] {
    const own = normaliseBlock(block);
    const [first, ...more] = own;
    const original = originals.get(block.id);
    const before = openedBlocks.get(block.id);
    const isSame = JSON.stringify(block.content) === JSON.stringify(before?.content);
    // A table that was opened as text.
    if (original?.type === "table" && before?.type === "codeBlock" && block.type === "codeBlock" && isSame)
      return [original];
    if (!first || !before || original?.type !== block.type) return own;
    const changed = Object.entries(first.props).filter(
      ([key, value]) => value !== Reflect.get(before.props, key),
    );
    const content = isSame ? original.content : first.content;
    const props = { ...original.props, ...Object.fromEntries(changed) };
    return [{ ...original, props, content } as PageBlock, ...more];
  }

  function ownBlocks(block: EditorBlock): PageBlock[] {
    const result =
      known.get(block) ??
      restored(block).map((own) => (sharedStore ? withoutNamesOutside(sharedStore, own) : own));
    known.set(block, result);
    return result;
  }

  return (blocks: readonly EditorBlock[]): PageDocument => normaliseDocument(blocks, ownBlocks);
}
