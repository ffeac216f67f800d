export interface Word {
  text: string;
  /** What stands before it, if it isn't the first one of a text. */
  sign: string | undefined;
  /** Its full stop. The last one of a text may have none. */
  stop: string | undefined;
}

const STOP = "[^\\S\\n]*[.!?]+(?=\\s|$)|[。！？]";
/** The blanks in "+351 292 12" are none, so that two of these make no number that nobody has written. */
const SIGN = "(?!(?<=\\d) \\d)\\s|[,;](?=\\s|$)|[，；、]";
const CHINESE = "[\\p{sc=Han}\\p{sc=Hiragana}\\p{sc=Katakana}]";
const TEXT = `${CHINESE}|(?:(?!${SIGN}|${STOP}|${CHINESE}).)+|${STOP}`;
const WORD = new RegExp(`((?:${SIGN})*)(${TEXT})(${STOP}|)`, "gsu");

/** What stands between two of them. "Dr." ends a sentence, too: a text is cut only where its other versions can be cut. */
export const [LINES, SENTENCES, CLAUSES, WORDS] = [/\n/, /[.!?。！？\n]/, /[.!?。！？\n,;，；、]/, /^/];

export function wordsOf(text: string): Word[] {
  const found = Array.from(text.matchAll(WORD));
  return found.map(([, sign, word = "", stop], place) => ({
    text: word,
    sign: place > 0 ? sign : undefined,
    stop: stop || place < found.length - 1 ? stop : undefined,
  }));
}

/** Without what stands before and behind all of them. */
export const textOf = (words: Word[]) =>
  words.map(({ text, sign, stop }, n) => (n > 0 ? sign : "") + text + (words[n + 1] ? stop : "")).join("");

export function isCut(words: Word[], place: number, between: RegExp): boolean {
  const [last, next] = [words[place - 1], words[place]];
  return !last || !next || between.test(`${last.stop}${next.sign}`);
}

export function partsOf(words: Word[], between: RegExp): Word[][] {
  const starts = words.flatMap((_, place) => (isCut(words, place, between) ? place : []));
  return starts.map((start, n) => words.slice(start, starts[n + 1]));
}
