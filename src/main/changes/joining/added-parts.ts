import { joinedParts, LINES, type Part, partsOf, placeOf, without } from "./field-parts";
import type { Versions } from "./shared-stretches";

/** The lines that both have added, wherever they have: "No nuts." above and below is the same. */
export function sharedLines(texts: Versions<string>): string[] {
  const [old = [], own = [], newer = []] = texts.map((text) => partsOf(text, LINES));
  const added = without(own, old);
  return added.filter((line) => without([line], newer).length === 0).map(({ text }) => text);
}

/** Only whole lines are taken out, since "Tel. 12" would lose its beginning beside "Tel. 34". */
export function withoutLines(parts: Part[], lines: string[]): Part[] {
  const starts = parts.flatMap(({ sign }, place) => (place === 0 || sign.includes("\n") ? place : []));
  return starts.flatMap((start, n) => {
    const line = parts.slice(start, starts[n + 1]);
    return lines.includes(joinedParts(line, "")) ? [] : line;
  });
}

/** Whether parts begin with others of `text`: "No nuts. Ill." with "No nuts.", but not "Dr. Lee" with the "Dr." of "Dr. Kim". */
function beginWith(parts: Part[], others: Part[], text: string): boolean {
  if (others.length === 0 || placeOf(parts, others) !== 0) return false;
  const end = joinedParts(others, "");
  return parts.length === others.length || partsOf(text, LINES).some((line) => line.text.endsWith(end));
}

/** What both have added in one place: the newer first, but what goes on in a line stands before new lines. */
export function bothOf(own: Part[], newer: Part[], texts: Versions<string>): Part[] {
  if (beginWith(newer, own, texts[1])) return newer;
  if (beginWith(own, newer, texts[2])) return own;
  const [isLine, isNewerLine] = [own, newer].map((parts) => parts[0]?.sign.includes("\n"));
  return isNewerLine && !isLine ? [...own, ...newer] : [...newer, ...own];
}
