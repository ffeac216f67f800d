/** Chinese has no blanks between words, so there each sign is one. */
const LETTER = "(?![\\p{sc=Han}\\p{sc=Hira}\\p{sc=Kana}])[\\p{L}\\p{M}\\p{N}]";
/** A word, number or address is one. So is each sign and blank. */
const WORD = new RegExp(
  `(?:\\+(?=\\p{N}))?(?:${LETTER})+(?:(?:[!-~’]|(?<=\\p{N}) (?=\\p{N}))(?:${LETTER})+)*|.`,
  "gsu",
);

/** With an empty one at both ends. */
export const wordsIn = (text: string): string[] => ["", ...(text.match(WORD) ?? []), ""];

/** Two long lines that say other things could be compared for seconds. What isn't found by then counts as new. */
const MAX_PAIRS = 200_000;

export const isWord = (word = "") => /[^\p{P}\p{Sm}\s]/u.test(word);

/**
 * The place of each word in the old text, or -1 if it is new. The longest stretches that both texts have are the same, wherever
 * they stand now. But a single word is only the same between others that are, and a number or sign right beside them.
 */
export function placesBefore(old: string[], next: string[]): number[] {
  const before = next.map(() => -1);
  const left = new Set(old.keys());
  function take(was: number, now: number, length = 1): void {
    for (let n = 0; n < length; n++) {
      before[now + n] = was + n;
      left.delete(was + n);
    }
  }
  take(0, 0);
  take(old.length - 1, next.length - 1);
  const isFree = (was: number, now: number) => before[now] === -1 && left.has(was) && old[was] === next[now];

  const isWithin = (words: string[], place: number) => isWord(words[place - 1]) && isWord(words[place]);
  function isSame(was: number, now: number, length: number): boolean {
    const words = next.slice(now, now + length);
    const isNumber = !/\p{L}/u.test(words.join(""));
    function isBeside(place: number, at: number, step: number): boolean {
      while (left.has(place) && !(isNumber && isWord(old[place]))) place += step;
      while (before[at] === -1 && !(isNumber && isWord(next[at]))) at += step;
      return before[at] === place;
    }
    if (!isWord(words.at(-1))) return false;
    if (isBeside(was - 1, now - 1, -1) || isBeside(was + length, now + length, 1)) return true;
    const isTorn = [0, length].some((end) => isWithin(old, was + end) || isWithin(next, now + end));
    return !isTorn && words.filter(isWord).length > 1;
  }

  const places = new Map<string, number[]>();
  for (const [now, word] of next.entries())
    if (isWord(word)) places.set(word, [...(places.get(word) ?? []), now]);
  let pairs = 0;
  while (pairs < MAX_PAIRS) {
    let best = { was: 0, now: 0, length: 0 };
    for (const was of left)
      for (const now of places.get(old[was] ?? "") ?? []) {
        pairs++;
        const isWithinBest = was - now === best.was - best.now && was < best.was + best.length;
        if (isWithinBest || !isFree(was, now)) continue;
        let length = 1;
        while (isFree(was + length, now + length)) length++;
        while (length > best.length && !isSame(was, now, length)) length--;
        if (length > best.length) best = { was, now, length };
      }
    if (best.length === 0) break;
    take(best.was, best.now, best.length);
  }
  // Of "a, b, c", ", b" is new rather than "b, ".
  for (const step of [-1, 1])
    for (const now of step < 0 ? Array.from(next.keys()).reverse() : next.keys()) {
      const was = (before[now - step] ?? -1) + step;
      if (before[now - step] !== -1 && isFree(was, now)) take(was, now);
    }
  return before;
}
