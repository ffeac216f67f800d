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
  /** How far a line of a text is indented. */
  indent?: number;
}

/** With the blanks and signs between them. */
export const wordsOf = (text: string): string[] => text.match(WORDS) ?? [];

export function partOf(text: string, type = ""): Part {
  const words = wordsOf(text).filter((word) => /[\p{L}\p{N}]/u.test(word));
  return { text: text.replace(/\s+/g, ""), type, words: new Set(words) };
}

/** Tells which share of its words a part has in common with each of the others. */
export function sharesWith(others: Part[]): (part: Part) => number[] {
  const places = new Map<string, number[]>();
  for (const [place, { words }] of others.entries())
    for (const word of words) {
      const known = places.get(word);
      if (known) known.push(place);
      else places.set(word, [place]);
    }
  return ({ words }) => {
    const counts = new Uint32Array(others.length);
    for (const word of words)
      for (const place of places.get(word) ?? []) counts[place] = (counts[place] ?? 0) + 1;
    return others.map((other, place) => {
      const count = counts[place] ?? 0;
      return count && count / Math.max(words.size, other.words.size);
    });
  };
}
