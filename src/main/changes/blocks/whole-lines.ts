import type { InlineItem, PageBlock } from "@shared/content/page-document";
import { blockText } from "@shared/content/reference-blocks";
import { textItem } from "@shared/markdown/markdown-words";
import type { DocumentLine } from "./known-lines";
import { splitItems } from "./split-items";

/** Unicode's own sign for it. */
const PARAGRAPH_END = "\u2029";

const textOf = (lines: DocumentLine[]) =>
  lines.map(({ block }) => blockText(block).replace(/\s+/g, "")).join("");

/** The lines from this place on that together say what one line says in another version. */
function partsAt(
  lines: DocumentLine[],
  place: number,
  whole: string,
  isPart: (line: DocumentLine) => boolean,
): DocumentLine[] {
  for (let end = place + 1; end <= lines.length; end++) {
    const parts = lines.slice(place, end);
    const [first, ...others] = parts;
    if (first?.block.type === "table") break;
    if (!others.every((line) => isPart(line) && line.block.type === first?.block.type)) break;
    if (textOf(parts) === whole) return parts;
  }
  return [];
}

function asOne(lines: DocumentLine[], parts: DocumentLine[]): DocumentLine[] {
  const [first] = parts;
  if (!first) return lines;
  const contents = parts.flatMap(({ block }, place) => [
    ...(place > 0 ? [textItem(PARAGRAPH_END)] : []),
    ...(block.content as InlineItem[]),
  ]);
  const version = parts.map((part) => part.version).join();
  const whole = { ...first, version, block: { ...first.block, content: contents } as PageBlock };
  return lines.toSpliced(lines.indexOf(first), parts.length, whole);
}

/**
 * Who presses Enter within "Bus at 9. Then a boat." makes two lines of it, and the other one may have made it "Bus at 10."
 * meanwhile. So it counts as one line until both are joined. The same holds where two lines were made one.
 */
export function withWholeLines(
  old: DocumentLine[],
  own: DocumentLine[],
  newer: DocumentLine[],
): [DocumentLine[], DocumentLine[], DocumentLine[]] {
  const keysOf = (lines: DocumentLine[]) => new Set(lines.map(({ key }) => key));
  const known = keysOf(old);
  let [before, drafted, written] = [old, own, newer];
  for (const isOwn of [true, false]) {
    let [next, other] = isOwn ? [drafted, written] : [written, drafted];
    const there = keysOf(next);
    for (const was of old) {
      const places = [before, next, other].map((lines) => lines.findIndex(({ key }) => key === was.key));
      const [from = -1, to = -1, at = -1] = places;
      const [line, theirs] = [next[to], other[at]];
      if (from < 0 || !line || !theirs || textOf([line]) === textOf([was])) continue;
      if (textOf([theirs]) !== textOf([was]))
        next = asOne(
          next,
          partsAt(next, to, textOf([was]), ({ key }) => !known.has(key)),
        );
      const parts = partsAt(before, from, textOf([line]), ({ key }) => !there.has(key));
      const others = other.slice(at, at + parts.length);
      if (!parts.every(({ key }, place) => others[place]?.key === key)) continue;
      [before, other] = [asOne(before, parts), asOne(other, others)];
    }
    [drafted, written] = isOwn ? [next, other] : [other, next];
  }
  return [before, drafted, written];
}

/** The lines again, once they are joined. */
export function tornBlocks(block: PageBlock): PageBlock[] {
  if (block.type === "table") return [block];
  const contents = splitItems(block.content, PARAGRAPH_END);
  return contents.map((content) => ({ ...block, content }));
}
