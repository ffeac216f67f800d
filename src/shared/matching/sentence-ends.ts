import { BETWEEN_FACTS, END_MARK, partsIn } from "./line-parts";

/** The first word of a sentence, such as "Dr.", ends none. */
const POINT = /[.!?](?=\s+(\p{L}+))(?<!^\S+)/gu;

/** What begins a sentence in one of the texts does so in each, also behind a short word: "Mia." is no "Dr." then. */
export function markEnds(texts: string[]): string[] {
  const [sign = /$/] = BETWEEN_FACTS;
  const versions = texts.map((text) => partsIn(text, sign));
  const sentences = versions.flatMap((parts) => parts.slice(1));
  const starts = new Set(sentences.map(({ text }) => /^\p{L}+/u.exec(text)?.[0]));
  const marked = (point: string, start: string) => (starts.has(start) ? point + END_MARK : point);
  return versions.map((parts) => parts.map(({ sign, text }) => sign + text.replace(POINT, marked)).join(""));
}

export const unmarkEnds = (text: string) => text.replaceAll(END_MARK, "");
