export function joinTranscript(...parts: string[]): string {
  return parts
    .map((part) => part.trim())
    .filter(Boolean)
    .join(" ");
}

/** Chinese has no spaces; there, and after a bracket or a quote, nothing is added. */
const WORD_END = /[\p{Cased}\d.,;:!?]$/u;
const WORD_START = /^[\p{Cased}\d]/u;

/** The transcript, with a space on each side where it would run into a word. */
export function setApart(before: string, transcript: string, after: string): string {
  const gap = (left: string, right: string) =>
    WORD_END.test(left.slice(-2)) && WORD_START.test(right) ? " " : "";
  return gap(before, transcript) + transcript + gap(transcript, after);
}

/**
 * Where the next words belong after one edit of the text: they follow what is there, whatever the user makes of it.
 * An edit ends at the caret, which settles where among equal letters it was made.
 */
export function followEdit(place: number, before: string, after: string, caret: number): number {
  if (before === after) return place;
  const shorter = Math.min(before.length, after.length);
  const longestTail = Math.min(shorter, after.length - caret);
  let tail = 0;
  while (tail < longestTail && before.at(-1 - tail) === after.at(-1 - tail)) tail++;
  let editStart = 0;
  while (editStart < shorter - tail && before[editStart] === after[editStart]) editStart++;

  const editEnd = before.length - tail;
  const isBehind = editStart >= place && editEnd > place;
  return isBehind ? place : Math.max(place, editEnd) + after.length - before.length;
}
