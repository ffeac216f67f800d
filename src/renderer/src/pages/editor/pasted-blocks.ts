import type { PageDocument } from "@shared/content/page-document";
import { blockInline, blockText } from "@shared/content/reference-blocks";
import { parseJson } from "@shared/util/json";
import { recordOf, stringOrEmpty } from "@shared/util/loose";
import { blockOf, codeBlock, markdownDocument } from "./markdown-blocks";
import { textItem } from "./markdown-words";
import { htmlBlocks } from "./markup-blocks";

/** Copied from other programs, the plain text beside them has lost them, also where it could be taken for Markdown. */
const HAS_PARTS = "a, b, code, em, h1, h2, h3, h4, h5, h6, i, li, s, strong, table, u";
const LINES = "p, div, ul, ol, li, h1, h2, h3, h4, h5, h6, blockquote";
/** What makes a line something else than a paragraph. */
const SIGN = /^\s*(?:(?:\d+[.)]|[-+*]|#+|>)\s+)?/;

const words = (text: string) => text.replace(/\s+/g, "");

/** Cells and quotes have a line for each paragraph. Without an end between them, their words would run together. */
function keepLines(part: Element): void {
  for (const line of part.querySelectorAll(LINES))
    line.replaceWith(document.createElement("br"), ...line.childNodes, document.createElement("br"));
  part.innerHTML = part.innerHTML
    .trim()
    .replace(/(?:\s*<br[^>]*>\s*)+/g, "<br>")
    .replace(/^<br>|<br>$/g, "");
}

/** A single line goes on in the one that it is pasted into, with its blanks, and "1. April" with its number. */
function asWords(blocks: PageDocument, text: string): PageDocument {
  const [block, ...others] = blocks;
  if (!block || others.length > 0 || block.children.length > 0 || text.trim().includes("\n")) return blocks;
  const [sign = ""] = SIGN.exec(text) ?? [];
  const isThere = blockText(block).startsWith(sign.trim());
  const before = isThere ? text.slice(0, text.length - text.trimStart().length) : sign;
  const after = text.slice(text.trimEnd().length);
  return [blockOf("paragraph", [textItem(before), ...blockInline(block), textItem(after)])];
}

/** Reads what was copied in the form that keeps most of it. */
export function pastedBlocks(read: (type: string) => string, isInWords: boolean): PageDocument {
  const text = read("text/plain").replace(/\r\n?/g, "\n");
  const { body } = new DOMParser().parseFromString(read("text/html"), "text/html");

  // Code editors name its language or colour its words.
  const language = stringOrEmpty(recordOf(parseJson(read("vscode-editor-data"))).mode);
  const isColoured = body.childElementCount === 1 && body.querySelector(":scope > pre > span");
  const code = (language || isColoured) && text.replace(/\n$/, "");
  if (code) return [code.includes("\n") ? codeBlock(code, language) : blockOf("paragraph", [textItem(code)])];

  const written = markdownDocument(text, "\n");
  const isMarkdown = !body.querySelector(HAS_PARTS) && words(written.map(blockText).join("")) !== words(text);
  if (isMarkdown || !body.textContent?.trim()) return isInWords ? asWords(written, text) : written;

  // Coloured code among other parts of a page. The text of a mail can be preformatted as well.
  for (const block of body.querySelectorAll("pre:has(> span):not(:has(code))"))
    block.innerHTML = `<code>${block.innerHTML}</code>`;
  // A quote of a page has no lists or tables. Those of a mail matter more than that it was quoted.
  for (const quote of Array.from(body.querySelectorAll("blockquote:has(li, pre, table)")).reverse())
    quote.outerHTML = `<div>${quote.innerHTML}</div>`;
  body.querySelectorAll("td, th, blockquote").forEach(keepLines);
  // One cell of a spreadsheet is no table, but words to write on from.
  const cells = body.querySelectorAll("td, th").length;
  const blocks = htmlBlocks(body);
  return cells === 1 || (cells === 0 && isInWords) ? asWords(blocks, text) : blocks;
}
