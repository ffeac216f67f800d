import { textItem } from "@shared/markdown/markdown-words";
import type { EditorBlock, PageEditor } from "./editor-schema";
import { writtenText } from "./written-text";

/** What would begin a list, a title, a quote or code within a paragraph, or make a title of the lines above. */
const FIRST_SIGN =
  /^(?=>\d)|(?<=[^ ]\n)(?:1(?=[.)]\s)|(?=(?:[-+*]|#{1,6})\s|>|(?:=+|([-*_])\1{2,})$|~~~|```[^`]*$))/g;
/** An item's further lines aren't indented, so any number would begin a list there. */
const ITEM_LINE_NUMBER = /(?<=[^ ]\n\d+)(?=[.)]\s)/g;

/** The editor gives the same object for a block until it changes, and to read each line again takes long. */
const known = new WeakMap<EditorBlock, EditorBlock>();

function writtenBlock(block: EditorBlock): EditorBlock {
  function written(this: { type?: string }, key: string, value: unknown) {
    if (key !== "content" || !Array.isArray(value) || this.type === "link") return value;
    const text = writtenText(value);
    // The end of a line would also end a title or a table's row.
    if (block.type === "table" || block.type === "heading") return [textItem(text.replaceAll("\n", "<br>"))];
    const lines = text.replace(FIRST_SIGN, "$&\\");
    return [textItem(block.type.endsWith("ListItem") ? lines.replace(ITEM_LINE_NUMBER, "\\") : lines)];
  }
  const { content } =
    block.type === "codeBlock" ? block : JSON.parse(JSON.stringify({ content: block.content }), written);
  return { ...block, content, children: writtenBlocks(block.children) };
}

/** Whatever stands between the items of a numbered list divides it there, and each part would begin with 1. */
function writtenBlocks(blocks: readonly EditorBlock[]): EditorBlock[] {
  let number = 0;
  return blocks.map((block) => {
    const written = known.get(block) ?? writtenBlock(block);
    known.set(block, written);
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
