import type { InlineItem } from "@shared/content/page-document";
import { blockText } from "@shared/content/reference-blocks";
import { referenceURL, type ShownReference } from "@shared/content/workspace-references";
import { addressIn } from "@shared/util/web-address";
import { joinedItems } from "./joined-items";
import { markdownBlocks } from "./markdown-blocks";
import { NO_START } from "./written-signs";

const SIGNS = /[\\`*_~[\]<&]/g;
const PICTURE = /\.(?:png|jpe?g|gif|svg|webp)$/i;
const STYLE_SIGNS = { bold: "**", italic: "*", strike: "~~" };
type Style = keyof typeof STYLE_SIGNS;
const STYLES = Object.keys(STYLE_SIGNS) as Style[];

/** Also in copied text. */
export const referenceText = (reference: ShownReference) => `${reference.label} (${referenceURL(reference)})`;

/** Without a sign before it, "*so*" would come back in italics. */
function writtenLine(line: string, isStyled: boolean): string {
  const words = `a ${line.trim()} a`;
  const isRead = line.search(SIGNS) < 0 || markdownBlocks(words, " ").map(blockText).join("") === words;
  if (!isRead) return line.replace(SIGNS, "\\$&");
  return isStyled ? line.replaceAll("*", "\\*") : line;
}

/** Signs mean nothing beside a blank within them. */
const around = (words: string, start: string, end = start) =>
  words.replace(/\S(?:.*\S)?/s, (own) => start + own + end);

function writtenCode(code: string): string {
  let fence = "`";
  while (code.includes(fence)) fence += "`";
  const space = /^`|`$|^ .*\S.* $/.test(code) ? " " : "";
  return fence + space + code + space + fence;
}

function writtenItem(item: InlineItem, styles: Style[]): string {
  if (item.type === "reference") return referenceText(item.props);
  if (item.type === "text" && item.styles.code)
    return item.text.replace(/.+/g, writtenCode).replaceAll("`\n`", "`<br>`");
  if (item.type === "text")
    return item.text.replace(/.+/g, (line) => writtenLine(line, styles.length < STYLES.length));
  const { href, content } = item;
  const text = content.map((words) => words.text).join("");
  const words = text.trim();
  if (!words) return href;
  // An address stands for itself, and so does the name of a picture without words.
  if (href.endsWith(words) && (addressIn(words) === words || PICTURE.test(words))) return text;
  return around(writtenWords(content, styles), "[", `](${href.replace(/[\\()]/g, "\\$&")})`);
}

const STYLE_TAGS = { bold: "b", italic: "i", strike: "s" };
const IN_WORD = /[\p{sc=Latin}\p{sc=Cyrillic}\p{sc=Greek}\p{N}*~]/u;
/** Those of struck words also mean nothing between a letter and a sign, as in "酒店，". */
const LETTER_AND_SIGN = /^\p{L}[^\s\p{L}\p{N}]$/u;

function isBeside(style: Style, outer: string, inner = " "): boolean {
  if (!/\S/.test(inner)) return false;
  if (style === "strike" && LETTER_AND_SIGN.test(outer + inner)) return true;
  return IN_WORD.test(outer) || (outer === inner && !/[`)]/.test(inner));
}

/** Beside a letter or another sign, those of a style mean nothing, but for the end of bold letters as in "**S**imple". */
function styled(words: string, style: Style, before = " ", behind = " "): string {
  const own = words.replace(/[*~]/g, "");
  const last = own.at(-1);
  const isInitial = style === "bold" && /^\p{L}{2}$/u.test(last + behind);
  const isUnread = isBeside(style, before, own[0]) || NO_START.test(before + own[0]);
  const tag = STYLE_TAGS[style];
  return isUnread || (!isInitial && isBeside(style, behind, last))
    ? around(words, `<${tag}>`, `</${tag}>`)
    : around(words, STYLE_SIGNS[style]);
}

const hasStyle = (item: InlineItem, style: Style): boolean =>
  item.type === "link"
    ? item.content.every((words) => hasStyle(words, style))
    : item.type === "text" && item.styles[style] === true;

/** Item by item, each part of bold words would have signs of its own, and those before and behind code would run together. */
function writtenWords(items: InlineItem[], styles = STYLES): string {
  let text = "";
  for (let at = 0; at < items.length; ) {
    const ends = styles.map((style) => {
      const end = items.findIndex((item, next) => next >= at && !hasStyle(item, style));
      return end < 0 ? items.length : end;
    });
    const end = Math.max(at + 1, ...ends);
    const style = styles[ends.indexOf(end)];
    const words = items.slice(at, end);
    const others = styles.filter((other) => other !== style);
    const [behind] = style ? writtenWords(items.slice(end, end + 1), styles) : "";
    if (style) text += styled(writtenWords(words, others), style, text.at(-1), behind);
    else text += words.map((item) => writtenItem(item, styles)).join("");
    at = end;
  }
  return text;
}

/** A page is written anew at each pause in the typing, and to read all its lines again takes long. They never change in place. */
const known = new WeakMap<InlineItem[], string>();

/** The words of a block in Markdown. A line's end has a backslash there, as in a command that goes on below it. */
export function writtenText(items: InlineItem[]): string {
  const text =
    known.get(items) ??
    writtenWords(joinedItems(items))
      .trim()
      .replace(/[ \t]+\\\n|[ \t]*\n[ \t]*/g, (end) => (end.includes("\\") ? " \n" : "\n"));
  known.set(items, text);
  return text;
}
