import { isCorrected } from "../matching/corrected-word";
import { HALF } from "../matching/matches";

/** A word or a number, such as "9:40" and "+351 292 12". */
const WORD = /([\p{L}\p{M}]+|\p{N}+(?:[^\p{L}\n]\p{N}+)*)/u;
const isName = (word: string) => /^\p{L}/u.test(word);
const isNumber = (word: string) => /^\p{N}/u.test(word);

/** With the blanks and signs between them. */
const wordsIn = (text: string) => text.split(WORD);

/** Whether at least half of the names and other words are still there. */
function isAboutSame(old: string[], next: string[]): boolean {
  const [names = [], others = []] = [old, next].map((words) =>
    words.filter(isName).map((word) => word.toLowerCase()),
  );
  return names.filter((name) => others.includes(name)).length >= HALF * names.length;
}

/**
 * A text that one has worded anew, with what the other one has only corrected in the old text, such as a price, or nothing if that
 * one has done more. Of two equal numbers in one of the sentences around, nobody knows which is meant.
 */
export function withCorrections(
  text: string,
  old: string,
  corrected: string,
  sentences: string[],
): string | undefined {
  const [words = [], before = [], now = []] = [text, old, corrected].map(wordsIn);
  if (before.length !== now.length || !isAboutSame(before, words)) return undefined;
  const isOnce = (word: string) =>
    words.includes(word) &&
    sentences.every((sentence) => wordsIn(sentence).filter((each) => each === word).length === 1);
  const isSame = (word: string, next: string) =>
    isName(word) ? isCorrected(word, next) : isNumber(word) && isNumber(next);
  const corrections = new Map<string, string>();
  for (const [place, word] of before.entries()) {
    const next = now[place] ?? "";
    if (word !== next && !(isSame(word, next) && isOnce(word))) return undefined;
    corrections.set(word, next);
  }
  return words.map((word) => corrections.get(word) ?? word).join("");
}
