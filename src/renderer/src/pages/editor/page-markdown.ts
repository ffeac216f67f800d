import type { EditorBlock, PageEditor } from "./editor-schema";

/** The end of a line within a cell would also end the table's row. */
function withCellLines(block: EditorBlock): EditorBlock {
  const children = block.children.map(withCellLines);
  if (block.type !== "table") return { ...block, children };
  const content = JSON.parse(JSON.stringify(block.content), (key, value) =>
    key === "text" ? value.replaceAll("\n", "<br>") : value,
  );
  return { ...block, content, children };
}

/** The text of the page's file. */
export const pageMarkdown = (editor: PageEditor) =>
  editor.blocksToMarkdownLossy(editor.document.map(withCellLines));
