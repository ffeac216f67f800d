import { isCorrected } from "./corrected-word";

/** A word, an address or a number, such as "9:40" and "+351 292 12". */
const WORD = /((?<!\S)\S+@\S*[\p{L}\p{N}]|[\p{L}\p{M}]+|\p{N}+(?:[^\p{L}\n]\p{N}+)*)/u;
const isName = (word: string) => /^\p{L}/u.test(word);
const isNumber = (word: string) => /^\p{N}/u.test(word);

/** "CHF 480" says the same as "480 CHF". */
const withCurrenciesBehind = (text: string) => text.replace(/(?<!\d )\b([A-Z]{3}) (\d\S*)/g, "$2 $1");

/** With the blanks and signs between them. */
const wordsIn = (text: string) => text.split(WORD);

/** The numbers, and the words that the other text has, too. */
function sharedWords(words: string[], others: string[]): string[] {
  const known = new Set(others.map((word) => word.toLowerCase()));
  return words
    .map((word) => word.toLowerCase())
    .filter((word) => isNumber(word) || (isName(word) && known.has(word)));
}

function besideIn(words: string[], number: string) {
  const place = words.indexOf(number);
  return [words[place - 1], words[place + 1]];
}

/** Of "Deposit 600", "Deposit EUR 600" has the same one, but in "Deposit 500, 600 open" it says something else. */
function isSameNumber(number: string, old: string[], next: string[]): boolean {
  const [was, is] = [besideIn(old, number), besideIn(next, number)];
  // Or the same words are on its other side, as in "4 pax" and "pax 4".
  const isTurned = next.filter(isNumber).length === 1 && was.join() === is.toReversed().join();
  return isTurned || was.some((word, side) => word !== undefined && word === is[side]);
}

/**
 * A text that one has worded anew, with what the other one has only corrected in the old text, such as a price, or nothing if that
 * one has done more, or the text is about something else now. Of two equal words in one of the sentences around, nobody knows
 * which is meant.
 */
export function withCorrections(
  text: string,
  old: string,
  corrected: string,
  sentences: string[],
): string | undefined {
  const [words = [], before = [], now = []] = [text, old, corrected].map(wordsIn);
  const subject = before.find(isName);
  const isAboutSame = !subject || words.some((word) => isName(word) && isCorrected(subject, word));
  if (before.length !== now.length || !isAboutSame) return undefined;
  const around = sentences.map(wordsIn);
  const isOnce = (word: string) =>
    words.includes(word) && around.every((all) => all.filter((each) => each === word).length === 1);
  const [said = [], worded = []] = [old, text].map(withCurrenciesBehind).map(wordsIn);
  const [was, is] = [sharedWords(said, worded), sharedWords(worded, said)];
  const isCorrection = (word: string, next: string) =>
    isNumber(word) ? isNumber(next) && isSameNumber(word, was, is) : isName(word) && isCorrected(word, next);
  const corrections = new Map<string, string>();
  for (const [place, word] of before.entries()) {
    const next = now[place] ?? "";
    if (word !== next && !(isCorrection(word, next) && isOnce(word))) return undefined;
    corrections.set(word, next);
  }
  return words.map((word) => corrections.get(word) ?? word).join("");
}
