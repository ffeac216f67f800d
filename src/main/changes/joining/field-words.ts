export interface Word {
  text: string;
  /** What stands before it, if it isn't the first one of a text. */
  sign: string | undefined;
  /** Its full stop. The last one of a text may have none. */
  stop: string | undefined;
}

/** Their points end no sentence, nor do those of others before a number or a small letter. */
const TITLES = "(?<![\\p{L}\\p{N}])(?:Dr|Mrs|Mr|Ms|M|Hr|Fr|Sr|Sra|Dra|Prof)";
const SHORT =
  "(?<![\\p{L}\\p{N}])(?:[Tt]el|geb|ca|max|min|Nr|No|approx|incl|inkl|ext)(?=\\. ?[\\p{Ll}\\p{N}])";
const STOP = `[^\\S\\n]*(?<!${TITLES}|${SHORT})[.!?]+(?=[,;]?(?:\\s|$))|[。！？]`;
/** The blanks in "+351 292 12" are none: two of these make no number that nobody has written. Nor is the dash of "- Taxi". */
const SIGN = "(?!(?<=\\d) \\d)\\s|[,;:](?=\\s)|[，；、](?!$)|(?<=\\S )[-–+/|·](?= \\S)";
const CHINESE = "[\\p{sc=Han}\\p{sc=Hiragana}\\p{sc=Katakana}]";
const TEXT = `${CHINESE}|(?:(?!${SIGN}|${STOP}|${CHINESE}).)+|${STOP}`;
const WORD = new RegExp(`(?:^\\s*|((?:${SIGN})*))(${TEXT})(?:\\s*$|(${STOP}|))`, "gsu");

/** What stands between two of them. "Main St." ends a sentence, too: a text is cut only where its other versions can be cut. */
export const [LINES, SENTENCES, CLAUSES] = [/\n/, /[.!?](?![,;])|[。！？\n]/, /[.!?。！？\n,;:，；、+/|·–-]/];

export const wordsOf = (text: string): Word[] =>
  Array.from(text.matchAll(WORD), ([, sign, word = "", stop]) => ({ text: word, sign, stop }));

/** Without what stands before and behind all of them. */
export const textOf = (words: Word[]) =>
  words.map(({ text, sign, stop }, n) => (n > 0 ? sign : "") + text + (words[n + 1] ? stop : "")).join("");

/** The places where a text can be cut. */
export function cutsOf(words: Word[], between: RegExp, start = 0, end = words.length): number[] {
  const places = Array.from({ length: end - start + 1 }, (_, n) => start + n);
  return places.filter((place) => {
    const [last, next] = [words[place - 1], words[place]];
    return !last || !next || between.test(`${last.stop}${next.sign}`);
  });
}

export function partsOf(words: Word[], between: RegExp): Word[][] {
  const [, ...ends] = cutsOf(words, between);
  return ends.map((end, n) => words.slice(ends[n - 1] ?? 0, end));
}

/** The parts that aren't among those of others. */
export function minus(words: Word[], others: Word[], between: RegExp): Word[] {
  const texts = partsOf(others, between).map(textOf);
  return partsOf(words, between).flatMap((part) => (texts.includes(textOf(part)) ? [] : part));
}
