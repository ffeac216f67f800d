import { parseReferenceURL } from "@renderer/references/reference-links";
import { isSafeHref } from "@shared/content/page-document";
import { htmlBlockNames, htmlRawNames } from "micromark-util-html-tag-name";

// The editor's own reader of Markdown lets all markup through, and what a page can't hold is lost, such as a comment. So
// is "Dear <name>", which only looks like markup. All of that is read as the text that stands in the file.

const TAG_OR_BLANK_LINE = /\n[ \t\r]*(?=\n)|<(\/?)([a-z][a-z0-9]*)(?=[\s/>])([^<>]*)>/gi;
/** They end within their paragraph, or are none: "press <b>". */
const STYLES = new Set(["a", "b", "code", "del", "em", "i", "s", "strike", "strong", "u"]);
const HOLDERS = new Set(["ol", "table", "ul"]);
const BLOCKS = new Set([...HOLDERS, "blockquote", "h1", "h2", "h3", "h4", "h5", "h6", "p", "pre"]);
/** What a list or a table consists of; it may stay open there. */
const PARTS = new Set(["col", "colgroup", "li", "tbody", "td", "tfoot", "th", "thead", "tr"]);

/** The places of the tags that a page can show as what they mean. */
function shownTags(text: string): Set<number> {
  const shown = new Set<number>();
  const open = new Map<string, { at: number; paragraph: number }[]>();
  const parts: number[] = [];
  let paragraph = 0;

  function close(name: string, at: number) {
    const start = open.get(name)?.pop();
    if (!start || (STYLES.has(name) && start.paragraph !== paragraph)) return;
    shown.add(start.at).add(at);
    if (HOLDERS.has(name)) while ((parts.at(-1) ?? -1) > start.at) shown.add(parts.pop() as number);
  }

  for (const { index, 1: slash, 2: tag, 3: attributes = "" } of text.matchAll(TAG_OR_BLANK_LINE)) {
    const name = tag?.toLowerCase();
    if (!name) paragraph++;
    else if (name === "br") shown.add(index);
    else if (PARTS.has(name)) parts.push(index);
    else if (slash) close(name, index);
    else if ((STYLES.has(name) || BLOCKS.has(name)) && (name !== "a" || /\shref\s*=/i.test(attributes))) {
      const starts = open.get(name) ?? [];
      starts.push({ at: index, paragraph });
      open.set(name, starts);
    }
  }
  return shown;
}

/** What can mean more than itself to the reader. Each has a character to take its place that no text has. */
const MARKS = "<*_~-!(\\";
const FIRST_STAND_IN = 0xfdd0;
const STAND_IN = /[\ufdd0-\ufdd7]/g;
const HIDDEN_TAG = "\ufdd0";
const hidden = (mark: string) => String.fromCharCode(FIRST_STAND_IN + MARKS.indexOf(mark));
const original = (standIn: string) => MARKS.charAt(standIn.charCodeAt(0) - FIRST_STAND_IN);

/** Not before the address of a link, which may stand in such brackets. */
const OPENING = /(?<!\]\()<(?=[a-z/!?])/gi;
/** An address in it may have underscores. */
const WHOLE_TAG = /\ufdd0[^\n<>`\ufdd0]*>/g;
/** A page can hold no pictures, so they become links to them. */
const PICTURE = /(?<!\\)!(?=\[)/g;
const LINKED_PICTURE = /\ufdd5(?=<a )/g;
/** In "[sic](my own remark)" the reader would take the first word for an address, and drop the others. */
const REMARK =
  /(?<=\])\((?!\s{0,9}(?:<[^<>\n]*>|(?:\\.|[^\s()\\]|\([^\s()]*\))*)(?:\s{1,9}(?:"[^"]*"|'[^']*'|\([^()]*\)))?\s{0,9}\))/g;
/** As in "2*3*4", where the reader would take the signs away. */
const TIMES = /(?<=\d)\*(?=\d)/g;
/**
 * As in "\\server\files" or "C:\files", where the reader would leave some out. It ends with a sign that no path has, and before
 * the mark of a line's end.
 */
const PATH =
  /(?:(?<![\p{L}\p{N}])[a-z]:\\|(?<![^\s"'(])\\\\(?=[\w.$-]+\\))(?:[^\n"<>|?*\\]|\\(?!\r?\n|$))*/giu;
const DIVIDER = /^[ \t]*([-_*])(?:[ \t]*\1){2,}[ \t]*$/;

export const isPageLink = (href: string) => isSafeHref(href) || parseReferenceURL(href) !== null;

/** The text with all markup hidden from the reader that a page can't show. */
export function hideMarkup(text: string): string {
  const shown = shownTags(text);
  return text
    .replace(PATH, (path) => path.replace(/\\[^\s\\]*/g, (name) => name.replace(/[\\_~]/g, hidden)))
    .replace(OPENING, (mark, at: number) => (shown.has(at) ? mark : HIDDEN_TAG))
    .replace(WHOLE_TAG, (tag) => tag.replace(/[*_~]/g, hidden))
    .replace(PICTURE, hidden)
    .replace(REMARK, hidden)
    .replace(TIMES, hidden);
}

const PARAGRAPH = /.+(?:\r?\n.+)*/g;
const CODE = /`[^`]*`/g;
/** As in "\d" or "\frac". In Markdown, a backslash stands before signs only, and none of a paragraph with these is meant so. */
const COMMAND = /(?<!\\)(?:\\\\)*\\[a-z\d]/i;

/** With names such as `__init__` and expressions such as "\d+\." as text, whose signs the reader would take for its own. */
export const hideNames = (text: string) =>
  text
    .replace(/(?<![\w`])__[a-z]+__(?![\w`])/g, (name) => name.replaceAll("_", hidden))
    .replace(PARAGRAPH, (lines) =>
      COMMAND.test(lines.replace(CODE, "")) ? lines.replace(/(?<=\\)[*_~]|\\/g, hidden) : lines,
    );

/** A line that would divide the page, as text. */
export const hideDivider = (line: string) => (DIVIDER.test(line) ? line.replace(/[-_*]/, hidden) : line);

/** A line that is no part of a paragraph: a divider, or markup that stands for itself. */
export const IS_HIDDEN_BLOCK = new RegExp(
  `^[ \\t]*(?:[\ufdd1\ufdd2\ufdd4][-_* \\t]*$|${HIDDEN_TAG}(?:[!?]|/?(?:${[...htmlBlockNames, ...htmlRawNames].join("|")})(?=[\\s/>]).*>))`,
  "i",
);

/** The text as it was before anything was hidden. */
export const withMarkup = (text: string) => text.replace(STAND_IN, original);

/** The same in what the reader has made of the text. */
export const originalMarks = (html: string) =>
  html
    .replace(LINKED_PICTURE, "")
    .replace(STAND_IN, (standIn) => (standIn === HIDDEN_TAG ? "&lt;" : original(standIn)));
