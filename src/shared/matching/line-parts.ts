/** A person, a sentence or a fact, with the sign before it. */
export interface LinePart {
  sign: string;
  text: string;
}

export type LineVersions = [old: string, own: string, newer: string];

/** Whether the last point belongs to a letter, as in "6 p.m." or "size M." */
export const isShortened = (text = "") => /(?<!\p{L})\p{L}\.$/u.test(text);

/** Behind a point that ends a sentence, whatever the word before it. It stands in no text. */
export const END_MARK = "\uFDD0";

/** The point behind a short word, as in "Dr. Lee", ends no sentence. */
const pointBehind = (shortened: string) =>
  `[.!?]${END_MARK}|(?<!(?<![\\p{L}\\p{N}])(?:${shortened}))[.!?](?=\\s+\\p{Lu})|(?<=\\p{Ll}{4}|\\p{Lo}{2})[.!?؟](?=\\s+\\p{L})|[。！？।]`;
const TITLE = "\\p{Lu}\\p{Ll}{0,3}";
const SENTENCE_END = pointBehind(`${TITLE}|\\p{L}|\\p{N}{1,2}`);
/** Before "Tom: late", "room 12." and "6 p.m." end one, too, but not the "z." of "z. B.". */
const END_BEFORE_NAME = pointBehind(`${TITLE}|\\p{L}(?=\\.\\s+\\p{Lu}\\.)`);

/** What parts a line, the first one most. */
const SIGNS = [SENTENCE_END, "\\|", "[;；؛]", "(?<=\\s)/(?=\\s)", "[，،]|,(?!\\d)", "、"];
const DASH = "(?<=\\s)[-–—](?=\\s)";

const between = (...signs: string[]) => new RegExp(`(?<!\\s)\\s*(?:${signs.join("|")})\\s*`, "gu");

/** Somebody may have put each fact on a line of its own. */
export const BETWEEN_FACTS = SIGNS.map((sign) => between("(?<![.!?])\\n", sign));
/** It may also stand behind a name. */
export const BETWEEN_FEW = between(DASH, "(?<=\\s)[+·](?=\\s)");

/** How a name stands in "Ana: vegan", "Ana - vegan" and "Ana (vegan)", but not "Ana (8) is ill", and what parts people then. */
const NAMES = [
  { name: /^(.+?)(?:：|:(?![\w/]))/s, sign: between("\\n", END_BEFORE_NAME, ...SIGNS, DASH) },
  { name: /^(.+?)\s[-–—]\s/s, sign: between("\\n", ...SIGNS) },
  { name: /^(.+?)[(（](?![^)）]*[)）]\s*\p{L})/su, sign: between("\\n", ...SIGNS, DASH) },
];

const BRACKETS = /[([{（【][^()[\]{}（）【】]*[)\]}）】]/g;
export const OPEN_BRACKET = /[([{（【]/;

/** Signs in brackets part nothing outside. */
const withoutBrackets = (text: string) => text.replace(BRACKETS, (inner) => "x".repeat(inner.length));

export function partsIn(text: string, sign: RegExp): LinePart[] {
  const signs = Array.from(withoutBrackets(text).matchAll(sign));
  return [undefined, ...signs].map((found, n) => {
    const start = found ? found.index + found[0].length : 0;
    return { sign: found?.[0] ?? "", text: text.slice(start, signs[n]?.index) };
  });
}

export function nameIn(text: string): string {
  const found = NAMES.map(({ name }) => name.exec(text)?.[1]).find(Boolean);
  return found?.trim().toLowerCase() ?? "";
}

/** People with all that is said of them. */
function withFacts(parts: LinePart[], name: RegExp): LinePart[] {
  const people: LinePart[] = [];
  for (const part of parts) {
    const last = people.at(-1);
    if (last && !(name.test(part.text) && name.test(last.text))) last.text += part.sign + part.text;
    else people.push(part);
  }
  return people;
}

/** The people of each text, if one of these has several. */
export const peopleIn = (texts: string[]): LinePart[][] | undefined =>
  NAMES.map(({ name, sign }) => texts.map((text) => withFacts(partsIn(text, sign), name))).find((people) =>
    people.some((parts) => parts.length > 1),
  );

export const isInBrackets = (text: string) =>
  OPEN_BRACKET.test(text[0] ?? "") && /^x+$/.test(withoutBrackets(text));

/** How long the text is before a bracket that is left open. */
export function closedLength(text: string): number {
  const open = withoutBrackets(text).search(OPEN_BRACKET);
  return open < 0 ? text.length : open;
}
