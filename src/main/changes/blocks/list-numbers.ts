import type { PageBlock, PageDocument } from "@shared/content/page-document";
import type { DocumentLine } from "./known-lines";

/** Tells which steps count on, also where a text stands between them, as "2. Rest" does behind "1. Fly" and "Slowly." */
export function withCounting(lines: DocumentLine[]): DocumentLine[] {
  /** Of the last step below each line. */
  let numbers = new Map<string | undefined, { number: number; isNext: boolean }>();
  return lines.map((line) => {
    const { above, block } = line;
    const { number, isNext } = numbers.get(above) ?? { number: 0, isNext: false };
    if (block.type === "heading") numbers = new Map();
    else numbers.set(above, { number, isNext: false });
    if (block.type !== "numberedListItem") return line;
    const own = block.props.start ?? (isNext ? number + 1 : 1);
    numbers.set(above, { number: own, isNext: true });
    return { ...line, countsOn: number > 0 && own === number + 1 };
  });
}

/** Steps that count on have the number that follows, whatever has come before them. */
export function withNumbers(blocks: PageDocument, counting: Set<string>): PageDocument {
  let number = 0;
  let isNext = false;
  return blocks.map((block): PageBlock => {
    const whole = { ...block, children: withNumbers(block.children, counting) };
    if (block.type === "heading") number = 0;
    const wasNext = isNext;
    isNext = block.type === "numberedListItem";
    if (whole.type !== "numberedListItem") return whole;
    const { start, ...props } = whole.props;
    const countsOn = counting.has(block.id) && number > 0;
    number = countsOn ? number + 1 : (start ?? (wasNext ? number + 1 : 1));
    if (!countsOn || start === number) return whole;
    return { ...whole, props: wasNext ? props : { ...props, start: number } };
  });
}
