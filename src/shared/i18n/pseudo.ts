import type { TextTree } from "./resources";

const PLAIN_LETTERS = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ";
const ACCENTED = "áƀçðéƒĝĥîĵķļɱñöþǫŕšţûṽŵẋýžÁƁÇÐÉƑĜĤÎĴĶĻṀÑÖÞǪŔŠŢÛṼŴẊÝŽ";
/** Placeholders and tags must still match their values and elements. */
const PROTECTED_PARTS = /\{\{[^}]*\}\}|<[^>]*>/;
const PROTECTED_OR_LETTER = new RegExp(`${PROTECTED_PARTS.source}|([a-zA-Z])`, "g");
const PADDING_CHAR = "~";
const EXPANSION_RATIO = 0.35;

/** Marks and lengthens a text, so that what bypasses the catalogue or can't grow shows at a glance. */
export function pseudoLocalize(text: string): string {
  if (text === "") return text;
  const accented = text.replace(PROTECTED_OR_LETTER, (run, letter?: string) =>
    letter ? ACCENTED.charAt(PLAIN_LETTERS.indexOf(letter)) : run,
  );
  return `[${accented} ${PADDING_CHAR.repeat(Math.ceil(text.length * EXPANSION_RATIO))}]`;
}

export function pseudoLocalizeTree(tree: TextTree): TextTree {
  return Object.fromEntries(
    Object.entries(tree).map(([key, node]) => [
      key,
      typeof node === "string" ? pseudoLocalize(node) : pseudoLocalizeTree(node),
    ]),
  );
}
