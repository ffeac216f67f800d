import type { InlineItem } from "@shared/content/page-document";
import { blockText } from "@shared/content/reference-blocks";
import { textItem } from "@shared/markdown/markdown-words";
import { addressIn } from "@shared/util/web-address";
import type { EditorBlock, PageEditor } from "./editor-schema";
import { markdownDocument } from "./markup-blocks";

const SIGNS = /[\\`*_~[\]<&]/g;

/** The editor's own writer escapes nothing, and "*so*" would come back in italics. */
function writtenLine(line: string): string {
  const words = `a ${line.trim()} a`;
  const isRead = line.search(SIGNS) < 0 || markdownDocument(words, " ").map(blockText).join("") === words;
  return isRead ? line : line.replace(SIGNS, "\\$&");
}

/** A line's end has a backslash there, as in a command that goes on below it. */
const writtenText = (text: string) =>
  text.replace(/.+/g, writtenLine).replace(/[ \t]+(\\?)\n/g, (_, joined) => (joined ? " \n" : "\n"));

/** The editor's own writer leaves out where a link leads when its words are code. An address stands for itself. */
function writtenLink(item: InlineItem | null): (InlineItem | null)[] {
  if (item?.type !== "link") return [item];
  const words = item.content.map(({ text }) => text).join("");
  if (addressIn(words) === words && item.href.endsWith(words)) return item.content;
  if (!item.content.some(({ styles }) => styles.code)) return [item];
  const address = item.href.replace(/[\\()]/g, "\\$&");
  return [textItem("["), ...item.content, textItem(`](${address})`)];
}

/** The signs of a style mean nothing with a space behind the first, which the editor's own writer leaves there. */
function writtenStyle(item: InlineItem | null): (InlineItem | null)[] {
  if (item?.type !== "text" || item.styles.code || Object.keys(item.styles).length === 0) return [item];
  const words = item.text.trimStart();
  const space = item.text.slice(0, item.text.length - words.length);
  return space && words ? [textItem(space), { ...item, text: words }] : [item];
}

/** The editor gives the same object for a block until it changes, and to read each line again takes long. */
const known = new WeakMap<EditorBlock, EditorBlock>();

function writtenBlock(block: EditorBlock): EditorBlock {
  function written(this: { styles?: { code?: boolean } }, key: string, value: unknown) {
    if (Array.isArray(value)) return value.flatMap(writtenLink).flatMap(writtenStyle);
    if (key !== "text" || typeof value !== "string" || block.type === "codeBlock") return value;
    const text = this.styles?.code ? value : writtenText(value);
    // The end of a line within a cell would also end the table's row.
    return block.type === "table" ? text.replaceAll("\n", "<br>") : text;
  }
  const content = JSON.parse(JSON.stringify(block.content), written);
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
