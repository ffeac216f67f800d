/** Chinese signs are words of their own. */
const WORDS = /[\p{Lu}\p{Ll}\p{M}\p{N}]+|./gsu;

/** A block, or a row or cell of a table. */
export interface Part {
  /** Without blanks. */
  text: string;
  type: string;
  words: Set<string>;
  /** Whether what follows belongs to it, as to a heading. */
  isTitle?: boolean;
}

/** With the blanks and signs between them. */
export const wordsOf = (text: string): string[] => text.match(WORDS) ?? [];

export function partOf(text: string, type = ""): Part {
  const words = wordsOf(text).filter((word) => /[\p{L}\p{N}]/u.test(word));
  return { text: text.replace(/\s+/g, ""), type, words: new Set(words) };
}
