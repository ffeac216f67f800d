import { isCopiedCode } from "@renderer/util/clipboard";
import type { PageDocument } from "@shared/content/page-document";
import { blockInline, blockText } from "@shared/content/reference-blocks";
import { blockOf, codeBlock } from "@shared/markdown/markdown-blocks";
import { textItem } from "@shared/markdown/markdown-words";
import { parseJson } from "@shared/util/json";
import { recordOf, stringOrEmpty } from "@shared/util/loose";
import { adaptMarkup } from "./adapt-markup";
import { htmlBlocks, markdownDocument } from "./markup-blocks";
import { joinWordLists } from "./word-lists";

/** Copied from other programs, the plain text beside them has lost them, also where it could be taken for Markdown. */
const HAS_PARTS = "a, b, code, em, h1, h2, h3, h4, h5, h6, i, li, s, strong, table, u";
/** What makes a line something else than a paragraph. */
const SIGN = /^[ \t]*(\d+(?=[.)]\s)|(?=(?:[-+*]|#+)\s|>))(.)/gm;
const withoutSigns = (text: string) =>
  text.replace(SIGN, (_start, number, sign) => `${number}&#${sign.charCodeAt(0)};`);
const words = (text: string) => text.replace(/\s+/g, "");

/** A single line goes on in the one that it is pasted into, with its blanks. */
function asWords(blocks: PageDocument, text: string): PageDocument {
  const [block, ...others] = blocks;
  const isLine = others.length === 0 && !text.includes("\n");
  if (!isLine || !block || block.type === "table" || block.children.length > 0) return blocks;
  const before = text.slice(0, text.length - text.trimStart().length);
  const after = text.slice(text.trimEnd().length);
  return [blockOf("paragraph", [textItem(before), ...blockInline(block), textItem(after)])];
}

/** Reads what was copied in the form that keeps most of it. */
export function pastedBlocks(
  read: (type: string) => string,
  isInWords: boolean,
  isInCell = false,
): PageDocument {
  const text = read("text/plain")
    .replace(/\r\n?/g, "\n")
    .replace(/^\n+|\n+$/g, "");
  const { body } = new DOMParser().parseFromString(read("text/html"), "text/html");
  // The browser ends a line with it that was selected as a whole.
  body.querySelector("br.Apple-interchange-newline")?.remove();
  joinWordLists(body);

  // Code editors name its language or colour its words.
  const language = stringOrEmpty(recordOf(parseJson(read("vscode-editor-data"))).mode);
  const isColoured = body.childElementCount === 1 && body.querySelector(":scope > pre > span");
  const code = (language || isColoured || isCopiedCode(text)) && text;
  if (code) return [code.includes("\n") ? codeBlock(code, language) : blockOf("paragraph", [textItem(code)])];

  // "1. April" is a line of a list by itself only.
  const areWords = text.includes("\n") ? isInCell && !text.includes("```") : isInWords;
  const written = markdownDocument(areWords ? withoutSigns(text) : text, "\n");
  const isMarkdown = !body.querySelector(HAS_PARTS) && words(written.map(blockText).join("")) !== words(text);
  const hasMarkup = !isMarkdown && !!body.textContent?.trim();
  if (hasMarkup) adaptMarkup(body, isInCell);
  const blocks = hasMarkup ? htmlBlocks(body) : written;
  return isInWords ? asWords(blocks, text) : blocks;
}
