import { diffArrays } from "diff";

/** Comparing takes the longer, the more differs. Beyond this, lists count as having nothing in common. */
const MAX_EDITS = 1000;
/** Chinese signs are words of their own. */
const WORDS = /[\p{Lu}\p{Ll}\p{M}\p{N}]+|./gsu;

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
export function commonPlaces(old: string[], next: string[]): [number, number][] {
  const shift = old.length - next.length;
  const start = next.findIndex((text, place) => text !== old[place]);
  const last = next.findLastIndex((text, place) => text !== old[place + shift]);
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

function isAlike({ words }: Part, other: Part): boolean {
  const shared = Array.from(words).filter((word) => other.words.has(word)).length;
  return 2 * shared > Math.max(words.size, other.words.size);
}

/** How many in a row, from that place on, have no match yet. */
function runFrom<Value>(parts: Value[], place: number, isLeft: (part: Value) => boolean): number {
  const end = parts.findIndex((part, index) => index >= place && !isLeft(part));
  return (end < 0 ? parts.length : end) - place;
}

/**
 * What each part was before: one with the same words or most of them, or else what stood in its place. When `isExact`, that
 * counts only where as many stand there as before.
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
  for (const isSame of [(one: Part, other: Part) => one.text === other.text, isAlike])
    for (const part of next) {
      const before = !found.has(part) && Array.from(left).find((each) => isSame(each, part));
      if (before) pair(part, before);
    }
  let place = 0;
  for (const [index, part] of next.entries()) {
    const isRun = () =>
      runFrom(old, place, (each) => left.has(each)) === runFrom(next, index, (each) => !found.has(each));
    if (isExact ? isRun() : old[place]?.type === part.type) pair(part, old[place]);
    const before = found.get(part);
    if (before) place = old.indexOf(before) + 1;
  }
  return found;
}
