import { columnsOf } from "@renderer/markdown/parse-cost";

const QUOTE = /^[ \t]*(?:>[ \t]?)*/;
const OPENS_BLOCK =
  /^[ \t]*(?:#{1,6}[ \t]|[-+*][ \t]|\d{1,9}[.)][ \t]|[|<]|\[[^\]]*\]:|([-_*=])(?:[ \t]*\1)*[ \t]*$)/;
/** What ends with its line, and what is no paragraph at all. */
const IS_ALONE = /^[ \t]*(?:#{1,6}[ \t]|<|([-_*])(?:[ \t]*\1){2,}[ \t]*$)/;
const INDENTED = /^(?: {4}|\t)/;
const ENDED_ON_PURPOSE = /(?: {2,}|\\)$/;

const depthOf = (quote: string) => quote.replace(/[^>]/g, "").length;

/**
 * The lines of a Markdown text between two blank ones, with each paragraph on one line. The editor's own reader would
 * end a line of the page at each, and begin the next with a space.
 */
export function joinedLines(lines: string[], between: " " | "<br>"): string[] {
  if (INDENTED.test(lines[0] ?? "") || lines.some((line) => columnsOf(line) > 0)) return lines;
  const joined: string[] = [];
  for (const line of lines) {
    const [quote] = QUOTE.exec(line) as unknown as [string];
    const text = line.slice(quote.length);
    const before = joined.at(-1);
    const [quoteBefore] = QUOTE.exec(before ?? "") as unknown as [string];
    const goesOn =
      before !== undefined &&
      !IS_ALONE.test(before.slice(quoteBefore.length)) &&
      !OPENS_BLOCK.test(text) &&
      [0, depthOf(quoteBefore)].includes(depthOf(quote));
    if (!goesOn) joined.push(line);
    else {
      const end = ENDED_ON_PURPOSE.test(before) ? "<br>" : between;
      joined[joined.length - 1] = before.replace(/[ \t]*\\?$/, "") + end + text;
    }
  }
  return joined;
}
