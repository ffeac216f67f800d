import type { InlineItem } from "@shared/content/page-document";
import type { EditorBlock, PageEditor } from "./editor-schema";

const plainText = (text: string): InlineItem => ({ type: "text", text, styles: {} });

/** The editor's own writer leaves out where a link leads when its words are code. */
function writtenLink(item: InlineItem | null): (InlineItem | null)[] {
  if (item?.type !== "link" || !item.content.some(({ styles }) => styles.code)) return [item];
  const address = item.href.replace(/[\\()]/g, "\\$&");
  return [plainText("["), ...item.content, plainText(`](${address})`)];
}

/** The signs of a style mean nothing with a space behind the first, which the editor's own writer leaves there. */
function writtenStyle(item: InlineItem | null): (InlineItem | null)[] {
  if (item?.type !== "text" || item.styles.code || Object.keys(item.styles).length === 0) return [item];
  const words = item.text.trimStart();
  const space = item.text.slice(0, item.text.length - words.length);
  return space && words ? [plainText(space), { ...item, text: words }] : [item];
}

function writtenBlock(block: EditorBlock): EditorBlock {
  const isTable = block.type === "table";
  const content = JSON.parse(JSON.stringify(block.content), (key, value) => {
    if (Array.isArray(value)) return value.flatMap(writtenLink).flatMap(writtenStyle);
    // The end of a line within a cell would also end the table's row.
    return isTable && key === "text" ? value.replaceAll("\n", "<br>") : value;
  });
  return { ...block, content, children: writtenBlocks(block.children) };
}

/** Whatever stands between the items of a numbered list divides it there, and each part would begin with 1. */
function writtenBlocks(blocks: readonly EditorBlock[]): EditorBlock[] {
  let number = 0;
  return blocks.map((block) => {
    const written = writtenBlock(block);
    if (written.type !== "numberedListItem") {
      number = 0;
      return written;
    }
    number = written.props.start ?? number + 1;
    return { ...written, props: { ...written.props, start: number } };
  });
}

/** The text of the page's file. */
export const pageMarkdown = (editor: PageEditor) =>
  editor.blocksToMarkdownLossy(writtenBlocks(editor.document));
