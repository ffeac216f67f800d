import type { InlineItem, PageBlock } from "@shared/content/page-document";
import { blockText } from "@shared/content/reference-blocks";
import { textItem } from "@shared/markdown/markdown-words";
import type { Line } from "./document-lines";

/** Unicode's own sign for it. */
const PARAGRAPH_END = "\u2029";

const textOf = (line?: Line) => (line ? blockText(line.block).replace(/\s+/g, "") : "");

/** The line at this place, and the next one with it. */
function withNext(lines: Line[], place: number): Line[] {
  const [line, next] = lines.slice(place, place + 2);
  if (!line || !next || line.block.type === "table" || next.block.type === "table") return lines;
  const content = [...line.block.content, textItem(PARAGRAPH_END), ...next.block.content];
  const whole = {
    ...line,
    version: line.version + next.version,
    block: { ...line.block, content } as PageBlock,
  };
  return lines.toSpliced(place, 2, whole);
}

/**
 * Who presses Enter within "Bus at 9. Then a boat." makes two lines of it, and the other one may have made it "Bus at 10."
 * meanwhile. So it counts as one line until both are joined. The same holds where two lines were made one.
 */
export function withWholeLines(old: Line[], own: Line[], newer: Line[]): [Line[], Line[], Line[]] {
  const known = new Set(old.map(({ key }) => key));
  let before = old;
  const versions = [own, newer];
  for (const { key } of old) {
    for (const side of [0, 1]) {
      const [next = [], other = []] = side ? versions.toReversed() : versions;
      const [from, to, at] = [before, next, other].map((lines) =>
        lines.findIndex((line) => line.key === key),
      ) as [number, number, number];
      if (from < 0 || to < 0 || at < 0) continue;
      const [was, follower] = before.slice(from, from + 2);
      const [line, added] = next.slice(to, to + 2);
      const [theirs, last] = other.slice(at, at + 2);
      if (textOf(line) === textOf(was)) continue;
      const isTorn = added && !known.has(added.key) && textOf(line) + textOf(added) === textOf(was);
      if (isTorn && textOf(theirs) !== textOf(was)) versions[side] = withNext(next, to);
      const isWhole =
        follower && last?.key === follower.key && textOf(line) === textOf(was) + textOf(follower);
      if (!isWhole || next.some((each) => each.key === follower.key)) continue;
      before = withNext(before, from);
      versions[1 - side] = withNext(other, at);
    }
  }
  return [before, versions[0] ?? own, versions[1] ?? newer];
}

export function tornBlocks(block: PageBlock): PageBlock[] {
  if (block.type === "table") return [block];
  const contents: InlineItem[][] = [[]];
  for (const item of block.content) {
    const [first = "", ...others] = item.type === "text" ? item.text.split(PARAGRAPH_END) : [];
    contents.at(-1)?.push(item.type === "text" ? { ...item, text: first } : item);
    if (item.type === "text") contents.push(...others.map((text) => [{ ...item, text }]));
  }
  return contents.map((content) => ({ ...block, content }));
}
