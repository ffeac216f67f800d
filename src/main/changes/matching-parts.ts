import { diffArrays } from "diff";

/** Comparing takes the longer, the more differs. Beyond these, lists count as having nothing in common. */
const MAX_EDITS = 1000;
const MAX_PAIRS = 1_000_000;
/** Chinese signs are words of their own. */
const WORDS = /[\p{Lu}\p{Ll}\p{M}\p{N}]+|./gsu;
/** Links lead to headings, and what stands below one goes with it. */
const HEADING_WORTH = 4;

/** A block, or a row or cell of a table. */
export interface Part {
  /** Without blanks. What has no words has a blank and its type. */
  text: string;
  type: string;
  words: Set<string>;
}

/** With the blanks and signs between them. */
export const wordsOf = (text: string): string[] => text.match(WORDS) ?? [];

export function partOf(text: string, type = ""): Part {
  const words = wordsOf(text).filter((word) => /[\p{L}\p{N}]/u.test(word));
  return { text: text.replace(/\s+/g, "") || ` ${type}`, type, words: new Set(words) };
}

/** The places in both lists of what they have in common. Of equal ones, the first and the last belong together. */
export function commonPlaces<Value>(old: Value[], next: Value[]): [number, number][] {
  const shift = old.length - next.length;
  const start = next.findIndex((value, place) => value !== old[place]);
  const last = next.findLastIndex((value, place) => value !== old[place + shift]);
  const end = Math.max(last + 1, start, start - shift);
  const changes =
    diffArrays(old.slice(0, end + shift), next.slice(0, end), { maxEditLength: MAX_EDITS }) ?? [];
  let [before, now] = [0, 0];
  const common = changes.flatMap(({ added, removed, count }) => {
    const [first, second] = [before, now];
    if (!added) before += count;
    if (!removed) now += count;
    if (added || removed) return [];
    return Array.from({ length: count }, (_, n): [number, number] => [first + n, second + n]);
  });
  return [...common, ...next.slice(end).map((_, n): [number, number] => [end + shift + n, end + n])];
}

/** Which share of their words both have. */
function likeness({ words }: Part, other: Part): number {
  let shared = 0;
  for (const word of words) if (other.words.has(word)) shared++;
  return shared / Math.max(words.size, other.words.size, 1);
}

/** The one with most words in common, if that is more than half of them. */
function mostAlike<Each extends Part>(part: Part, others: Iterable<Each>): Each | undefined {
  let [found, most]: [Each | undefined, number] = [undefined, 0.5];
  for (const other of others) {
    const share = likeness(part, other);
    if (share > most) [found, most] = [other, share];
  }
  return found;
}

interface Pairs<Old, Next> {
  worth: number;
  pair?: [Next, Old];
  others?: Pairs<Old, Next>;
}

/** What belongs together in the order of both lists: parts of one kind and, of those, the ones that share most words. */
function likelyPairs<Old extends Part, Next extends Part>(old: Old[], next: Next[]): [Next, Old][] {
  if (old.length * next.length > MAX_PAIRS) return [];
  const none: Pairs<Old, Next> = { worth: 0 };
  /** The best ones up to each place of `next`. */
  let best: Pairs<Old, Next>[] = [];
  for (const before of old) {
    let [row, others] = [none, none];
    best = next.map((now, place) => {
      const above = best[place] ?? none;
      const kindWorth = now.type === "heading" ? HEADING_WORTH : 1;
      const worth = now.type === before.type ? others.worth + kindWorth + likeness(now, before) : 0;
      if (above.worth > row.worth) row = above;
      if (worth > row.worth) row = { worth, pair: [now, before], others };
      others = above;
      return row;
    });
  }
  const pairs: [Next, Old][] = [];
  for (let last = best.at(-1); last?.pair; last = last.others) pairs.push(last.pair);
  return pairs;
}

/**
 * What each part was before: one with the same words or most of them, or else one of its kind that stood between the same
 * others. When `isExact`, that is what stood in its place, where as many stand there as before.
 */
export function matches<Old extends Part, Next extends Part>(
  old: Old[],
  next: Next[],
  isExact = false,
): Map<Next, Old> {
  const found = new Map<Next, Old>();
  const left = new Set(old);
  function pair(part?: Next, before?: Old): void {
    if (part && before && !found.has(part) && left.delete(before)) found.set(part, before);
  }
  const textsOf = (parts: Part[]) => parts.map(({ text }) => text);

  for (const [before, now] of commonPlaces(textsOf(old), textsOf(next))) pair(next[now], old[before]);
  for (const part of next)
    if (!found.has(part))
      pair(
        part,
        Array.from(left).find(({ text }) => text === part.text),
      );
  for (const part of next) if (!found.has(part)) pair(part, mostAlike(part, left));

  const known = commonPlaces<Old | undefined>(
    old,
    next.map((part) => found.get(part)),
  );
  let [start, first] = [0, 0];
  for (const [before, now] of [...known, [old.length, next.length] as const]) {
    const olds = old.slice(start, before).filter((part) => left.has(part));
    const news = next.slice(first, now).filter((part) => !found.has(part));
    if (!isExact) for (const [part, was] of likelyPairs(olds, news)) pair(part, was);
    else if (olds.length === news.length) for (const [place, part] of news.entries()) pair(part, olds[place]);
    [start, first] = [before + 1, now + 1];
  }
  return found;
}
