import { BlockNoteEditor } from "@blocknote/core";
import { MAX_TABLE_COLUMNS, type PageDocument } from "@shared/content/page-document";
import { blockText } from "@shared/content/reference-blocks";
import { markdownBlocks } from "@shared/markdown/markdown-blocks";
import { isPageLink } from "@shared/markdown/markdown-words";
import { type PageEditor, pageSchema } from "./editor-schema";
import { normaliseDocument } from "./normalise-document";

const STYLES = "a|b|code|del|em|i|s|strike|strong|u";
const BLOCKS = "blockquote|br|col|colgroup|h[1-6]|li|ol|p|pre|table|tbody|td|tfoot|th|thead|tr|ul";
const HELD_TAG = new RegExp(`</?(?:${STYLES}|(${BLOCKS}))(?=[\\s/>])`, "i");
/** Whatever else looks like a tag stays as it was written, and in a line of its own if it had one. */
const OTHER = `<(?!/?(?:${STYLES}|${BLOCKS})[\\s/>])`;
const OTHER_TAG = new RegExp(OTHER, "gi");
const OTHER_LINE = new RegExp(`^[ \\t]*((?:${OTHER}[^<>\\n]*>[ \\t]*)+)$`, "gim");

let reader: PageEditor | undefined;

/** What a page can hold of a document, in which nothing runs or is loaded. */
export function htmlBlocks(body: HTMLElement): PageDocument {
  // The editor would make a table as wide or as high as any cell claims to be.
  for (const cell of body.querySelectorAll("td, th"))
    for (const span of ["colspan", "rowspan"])
      if (!/^\d{1,2}$/.test(cell.getAttribute(span) ?? "")) cell.removeAttribute(span);
  for (const aligned of body.querySelectorAll<HTMLElement>("[align]"))
    aligned.style.textAlign = aligned.getAttribute("align") ?? "";
  // A table that is too wide for a page is code there.
  for (const table of body.querySelectorAll("table")) {
    const rows = Array.from(table.rows, ({ cells }) => Array.from(cells, ({ textContent }) => textContent));
    if (rows.every((cells) => cells.length <= MAX_TABLE_COLUMNS)) continue;
    const code = document.createElement("code");
    code.textContent = rows.map((cells) => `| ${cells.join(" | ")} |`).join("\n");
    table.outerHTML = `<pre>${code.outerHTML}</pre>`;
  }
  reader ??= BlockNoteEditor.create({ schema: pageSchema, links: { isValidLink: isPageLink } });
  return normaliseDocument(reader.tryParseHTMLToBlocks(body.innerHTML));
}

/** The blocks of markup within a Markdown text, or nothing if a page can hold none of it. */
function markupBlocks(markup: string): PageDocument | null {
  const held = HELD_TAG.exec(markup);
  if (!held) return null;
  const readable = markup.replace(OTHER_LINE, "<p>$1</p>").replace(OTHER_TAG, "&lt;");
  const { body } = new DOMParser().parseFromString(readable, "text/html");
  // What only begins or ends a part of the text.
  if (!body.textContent?.trim()) return held[1] ? [] : null;
  return htmlBlocks(body).filter((block) => block.children.length > 0 || blockText(block).trim());
}

/** What a page can show of a Markdown text, with the markup in it. */
export const markdownDocument = (body: string, lineEnd: string): PageDocument =>
  markdownBlocks(body, lineEnd, markupBlocks);
