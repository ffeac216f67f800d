import { putFirst } from "./put-first";

const APOSTROPHES = /['’‘‛ʼʻ`´′]/g;
/**
 * What stands on or around a letter, and what nobody sees, such as where a long word may break. On a kana it makes another
 * letter, as in "が".
 */
const MARKS = /(?![\u3099\u309a])[\p{Script=Inherited}\p{Default_Ignorable_Code_Point}]/gu;
const CHINESE_SIGN = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]/gu;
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

/**
 * The words of a text in the same form with a blank between, for what looks for their beginnings: "d'Angelo" is two, and each
 * Chinese sign is one.
 */
export const wordsApart = (text: string): string =>
  searchedText(text.replace(APOSTROPHES, " "))
    .normalize()
    .replace(CHINESE_SIGN, " $& ")
    .replace(/[^\p{L}\p{N}]+/gu, " ")
    .trim();

/** Of the signs that mean something in a pattern, those that are no punctuation. */
const PATTERN_SIGNS = /[$^+|]/g;
const SHORT_NUMBER = /^\d{1,2}$/;

/**
 * The words that a text in the same form must have. What is written without a blank stays together, whatever parts it:
 * "1,250" is also "1 250", but not any 1 beside some 250.
 */
export const searchTokens = (query: string): RegExp[] =>
  searchedText(query)
    .split(/\s+/)
    .map((word) => word.split(SEPARATORS).filter(Boolean))
    .filter((parts) => parts.length > 0)
    .map((parts) => parts.map((part) => part.replace(PATTERN_SIGNS, "\\$&")).join(SEPARATORS.source))
    .map((pattern) => new RegExp(pattern, SEPARATORS.flags));

type Texts = readonly (string | null | undefined)[];

const inSearchedForm = (texts: Texts): string[] => texts.map((text) => searchedText(text ?? ""));

function hasEach(words: RegExp[], texts: Texts, ids: Texts = []): boolean {
  const known = inSearchedForm(texts);
  const coined = inSearchedForm(ids);
  return words.every(
    (word) =>
      known.some((text) => word.test(text)) ||
      (!SHORT_NUMBER.test(word.source) && coined.some((text) => word.test(text))),
  );
}

/**
 * Every word of the query occurs somewhere in the texts, in any order, also within a longer word. Ids and paths are full of
 * short numbers, which nobody means.
 */
export const matchesTokens = (query: string, texts: Texts, ids?: Texts): boolean =>
  hasEach(searchTokens(query), texts, ids);

/** What matches, first what is called just as the query was typed, then what has it as a whole. */
export function foundIn<Item>(
  items: readonly Item[],
  query: string,
  textsOf: (item: Item) => Texts,
  idsOf?: (item: Item) => Texts,
): Item[] {
  const words = searchTokens(query);
  if (words.length === 0) return [...items];
  const typed = searchedText(query).trim();
  const found = items.filter((item) => hasEach(words, textsOf(item), idsOf?.(item)));
  const isCalledSo = (item: Item) => inSearchedForm(textsOf(item)).includes(typed);
  const isAsTyped = (item: Item) => inSearchedForm(textsOf(item)).some((text) => text.includes(typed));
  return putFirst(putFirst(found, isAsTyped), isCalledSo);
}
