import { columnsOf } from "@renderer/markdown/parse-cost";
import { hideDivider, IS_HIDDEN_BLOCK } from "./markdown-markup";

/** What stands in the place of a line's end within a paragraph. */
export type LineEnd = " " | "<br>";

const QUOTE = /^[ \t]*(?:>[ \t]?)*/;
const OPENS_BLOCK =
  /^[ \t]*(?:#{1,6}[ \t]|[-+*][ \t]|\d{1,9}[.)][ \t]|[|<]|\[[^\]]*\]:|$|([-_*=])(?:[ \t]*\1)*[ \t]*$)/;
/** What ends with its line, and what is no paragraph at all. */
const IS_ALONE = /^[ \t]*(?:$|#{1,6}[ \t]|<|([-_*=])(?:[ \t]*\1)*[ \t]*$)/;
/** Makes a heading of the paragraph above it. */
const UNDERLINE = /^-+[ \t]*$/;
/** Within a list or a quote; elsewhere code is no part of a paragraph's lines. */
const FENCE = /^[\s>]*(?:`{3}|~{3})/;
const INDENTED = /^(?: {4}|\t)/;

const depthOf = (quote: string) => quote.replace(/[^>]/g, "").length;

const hasOddMark = (line: string) => line.split("`").length % 2 === 0;

function withEnd(line: string, next: string | undefined, between: string): string {
  if (next === undefined) return line;
  const isOnPurpose = line.endsWith("  ") || line.endsWith("\\");
  // Code that goes on in the next line would show the markup.
  const isInCode = hasOddMark(line) && hasOddMark(next);
  return line.replace(/\\$/, "").trimEnd() + (isInCode ? " " : isOnPurpose ? "<br>" : between);
}

/**
 * The lines of a Markdown text between two blank ones, with each paragraph on one line. The editor's own reader would
 * end a line of the page at each, and begin the next with a space.
 */
export function joinedLines(lines: string[], between: LineEnd): string[] {
  const isApart = (line: string) => columnsOf(line) > 0 || FENCE.test(line);
  if (INDENTED.test(lines[0] ?? "") || lines.some(isApart)) return lines;
  // Joined at the end: a pasted log can have many thousands of lines.
  const paragraphs: string[][] = [];
  let depth = 0;
  let isAlone = true;
  let isParagraph = false;
  for (const line of lines) {
    const [quote] = QUOTE.exec(line) as unknown as [string];
    const written = line.slice(quote.length);
    const isUnderline = isParagraph && depthOf(quote) === depth && UNDERLINE.test(written);
    const text: string = isUnderline ? written : hideDivider(written);
    const opens = OPENS_BLOCK.test(text) || IS_HIDDEN_BLOCK.test(text);
    if (!isAlone && !opens && [0, depth].includes(depthOf(quote))) {
      paragraphs.at(-1)?.push(text);
    } else {
      paragraphs.push([quote + text]);
      depth = depthOf(quote);
      isAlone = IS_ALONE.test(text) || IS_HIDDEN_BLOCK.test(text);
      isParagraph = !opens;
    }
  }
  return paragraphs.flatMap((parts) => {
    const joined = parts.map((part, index) => withEnd(part, parts[index + 1], between)).join("");
    return IS_HIDDEN_BLOCK.test(joined) ? ["", joined, ""] : [joined];
  });
}
