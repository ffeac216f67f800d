/** Chinese has no blanks between words, so there each sign is one. */
const LETTER = "(?![\\p{sc=Han}\\p{sc=Hira}\\p{sc=Kana}])[\\p{L}\\p{M}\\p{N}]";
/** A word, number or address is one, also "-5" and "A+". So is each sign and blank. */
const WORD = new RegExp(
  `(?:[+-](?=\\p{N}))?(?:${LETTER})+(?:(?:[!-~’]|(?<=\\p{N}) (?=\\p{N}))(?:${LETTER})+)*[+-]?|.`,
  "gsu",
);

export const wordsIn = (text: string): string[] => text.match(WORD) ?? [];

export const isWord = (word = "") => /[^\p{P}\p{Sm}\s]/u.test(word);
