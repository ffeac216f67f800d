const APOSTROPHES = /['’‘‛ʼʻ`´′]/g;
/** What stands on or around a letter. On a kana it makes another letter, as in "が". */
const MARKS = /(?![\u3099\u309a])\p{Script=Inherited}/gu;
const SEPARATORS = /[\s\p{P}]+/u;

/** Letters that Unicode doesn't take apart, as they are typed without their strokes. */
const PLAIN_LETTERS: Record<string, string> = {
  Ł: "L",
  Ø: "O",
  Đ: "D",
  Ð: "D",
  Ħ: "H",
  Æ: "AE",
  Œ: "OE",
};
const STROKED = new RegExp(`[${Object.keys(PLAIN_LETTERS).join("")}]`, "g");

/** As texts are compared when somebody looks for one: "Núñez" is "NUNEZ", and "D’Angelo" is "DANGELO". */
export const searchedText = (text: string): string =>
  text
    .replace(APOSTROPHES, "")
    // Capitals have fewer forms: those of "ß" and "ς" are plain ones.
    .toUpperCase()
    .normalize("NFKD")
    .replace(MARKS, "")
    .replace(STROKED, (letter) => PLAIN_LETTERS[letter] ?? letter);

/** The words that a text must have, in the same form. "small-4" and "small 4" are the same two. */
export const searchTokens = (query: string): string[] =>
  searchedText(query).split(SEPARATORS).filter(Boolean);

/** Every word of the query occurs somewhere in the fields, in any order, also within a longer word. */
export function matchesTokens(query: string, fields: readonly (string | null | undefined)[]): boolean {
  const text = searchedText(fields.join(" "));
  return searchTokens(query).every((token) => text.includes(token));
}
