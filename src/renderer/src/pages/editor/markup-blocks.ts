import { BlockNoteEditor } from "@blocknote/core";
import { MAX_TABLE_COLUMNS, type PageBlock, type PageDocument } from "@shared/content/page-document";
import { blockText } from "@shared/content/reference-blocks";
import { type EditorBlock, type PageEditor, pageSchema } from "./editor-schema";
import { isPageLink, textItem } from "./markdown-words";
import { normaliseBlock, normaliseDocument } from "./normalise-document";
import { tableText } from "./stored-document";

const STYLES = "a|b|code|del|em|i|s|strike|strong|u";
const BLOCKS = "blockquote|br|col|colgroup|h[1-6]|li|ol|p|pre|table|tbody|td|tfoot|th|thead|tr|ul";
const HELD_TAG = new RegExp(`</?(?:${STYLES}|(${BLOCKS}))(?=[\\s/>])`, "i");
/** Whatever else looks like a tag stays as it was written, and in a line of its own if it had one. */
const OTHER = `<(?!/?(?:${STYLES}|${BLOCKS})[\\s/>])`;
const OTHER_TAG = new RegExp(OTHER, "gi");
const OTHER_LINE = new RegExp(`^[ \\t]*((?:${OTHER}[^<>\\n]*>[ \\t]*)+)$`, "gim");

let reader: PageEditor | undefined;

/** A table that is too wide for a page is code there. */
const heldBlocks = (block: EditorBlock) =>
  normaliseBlock(block).map((own): PageBlock => {
    if (own.type !== "table" || own.content.columnWidths.length <= MAX_TABLE_COLUMNS) return own;
    return {
      ...own,
      type: "codeBlock",
      props: { language: "" },
      content: [textItem(tableText(own.content))],
    };
  });

/** What a page can hold of a document, in which nothing runs or is loaded. */
export function htmlBlocks(body: HTMLElement): PageDocument {
  // The editor would make a table as wide or as high as any cell claims to be.
  for (const cell of body.querySelectorAll("td, th"))
    for (const span of ["colspan", "rowspan"])
      if (!/^\d{1,2}$/.test(cell.getAttribute(span) ?? "")) cell.removeAttribute(span);
  for (const aligned of body.querySelectorAll<HTMLElement>("[align]"))
    aligned.style.textAlign = aligned.getAttribute("align") ?? "";
  reader ??= BlockNoteEditor.create({ schema: pageSchema, links: { isValidLink: isPageLink } });
  return normaliseDocument(reader.tryParseHTMLToBlocks(body.innerHTML), heldBlocks);
}

/** The blocks of markup within a Markdown text, or nothing if a page can hold none of it. */
export function markupBlocks(markup: string): PageDocument | null {
  const held = HELD_TAG.exec(markup);
  if (!held) return null;
  const readable = markup.replace(OTHER_LINE, "<p>$1</p>").replace(OTHER_TAG, "&lt;");
  const { body } = new DOMParser().parseFromString(readable, "text/html");
  // What only begins or ends a part of the text.
  if (!body.textContent?.trim()) return held[1] ? [] : null;
  return htmlBlocks(body).filter((block) => block.children.length > 0 || blockText(block).trim());
}
