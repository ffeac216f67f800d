import type { PageBlock, PageDocument } from "@shared/content/page-document";
import { blockText, flattenBlocks } from "@shared/content/reference-blocks";
import type { EditorBlock, PartialEditorBlock } from "./editor-schema";
import { normaliseBlock, normaliseDocument } from "./normalise-document";
import { rectangular } from "./table-grid";

function openableContent(block: PageBlock) {
  if (block.type === "table") return rectangular(block.content);
  return block.type === "codeBlock" ? blockText(block) : block.content;
}

/** The document in a form that the editor opens: there, code holds plain text, and tables are rectangles. */
export function editorBlocks(document: PageDocument): PartialEditorBlock[] {
  return document.map((block) => ({
    ...block,
    content: openableContent(block),
    children: editorBlocks(block.children),
  })) as PartialEditorBlock[];
}

const flattened = (blocks: readonly EditorBlock[]): EditorBlock[] =>
  blocks.flatMap((block) => [block, ...flattened(block.children)]);

/**
 * Reads the editor's blocks as a document to store. The editor drops a few things that a stored page may have. Where
 * a block still reads as it did when it was `opened`, the user left it alone, and it stays as it was stored.
 */
export function createDocumentReader(stored: PageDocument, opened: readonly EditorBlock[]) {
  const originals = new Map(flattenBlocks(stored).map((block) => [block.id, block]));
  const openedBlocks = new Map(
    flattened(opened).map((block) => [
      block.id,
      { props: block.props, content: JSON.stringify(block.content) },
    ]),
  );
  /** The editor gives the same object for a block until it changes. */
  const known = new WeakMap<EditorBlock, PageBlock[]>();

  function restored(block: EditorBlock): PageBlock[] {
    const [first, ...more] = normaliseBlock(block);
    const original = originals.get(block.id);
    const before = openedBlocks.get(block.id);
    if (!first || !before || original?.type !== block.type) return first ? [first, ...more] : more;
    const changed = Object.entries(first.props).filter(
      ([key, value]) => value !== Reflect.get(before.props, key),
    );
    const content = JSON.stringify(block.content) === before.content ? original.content : first.content;
    const props = { ...original.props, ...Object.fromEntries(changed) };
    return [{ ...original, props, content } as PageBlock, ...more];
  }

  function ownBlocks(block: EditorBlock): PageBlock[] {
    const result = known.get(block) ?? restored(block);
    known.set(block, result);
    return result;
  }

  return (blocks: readonly EditorBlock[]): PageDocument => normaliseDocument(blocks, ownBlocks);
}
