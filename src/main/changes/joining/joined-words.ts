import { joinTexts } from "@shared/content/join-texts";
import type { InlineItem } from "@shared/content/page-document";
import { wordItems, writtenItem } from "../blocks/kept-block";
import { commonPlaces } from "../matching-parts";
import { isSame, mergedProps } from "./merged-value";

/** What one has made of the words from `start` to `end`. */
interface Change {
  start: number;
  end: number;
  words: InlineItem[];
}

const textOf = (words: InlineItem[]) => words.map(writtenItem).join("");

/** What one has made of some words, and which of them are still there. */
function versionOf(old: InlineItem[], next: InlineItem[]) {
  const common = commonPlaces(old.map(writtenItem), next.map(writtenItem));
  const changes: Change[] = [];
  let [start, first] = [0, 0];
  for (const [end, last] of [...common, [old.length, next.length] as const]) {
    if (end > start || last > first) changes.push({ start, end, words: next.slice(first, last) });
    [start, first] = [end + 1, last + 1];
  }
  const kept = new Map(common.map(([before, now]) => [before, next[now]]));
  return {
    changes,
    keptIn: (from: number, to: number) => old.slice(from, to).map((_, n) => kept.get(from + n)),
  };
}

const isSameChange = (one: Change, other: Change) =>
  one.start === other.start && one.end === other.end && textOf(one.words) === textOf(other.words);

/** Between such, whole sentences and lines can follow each other. */
const SENTENCE_END = /[.!?。！？\n\u2029]\s*$/;

/**
 * Tells whether two changes can't stand in one line: "Bus at 9" and "Ferry at 10" must not become "Bus at 10". But one may add
 * to what the other words anew: "Ferry at 9" and "Boat at 9, platform 2".
 */
function clashesIn(old: InlineItem[]): (one: Change, other: Change) => boolean {
  const texts = old.map(writtenItem);
  let count = 0;
  // The point in "9.30" ends no sentence.
  const sentences = texts.map((text, place) =>
    SENTENCE_END.test(text) && !/^[\p{L}\p{N}]/u.test(texts[place + 1] ?? "") ? count++ : count,
  );
  const reworded = ({ start, end }: Change) =>
    sentences.slice(start, end).filter((_, place) => /[\p{L}\p{N}]/u.test(texts[start + place] ?? ""));
  return (one, other) => {
    if (isSameChange(one, other)) return false;
    const [first, next] = one.start < other.start || one.end < other.end ? [one, other] : [other, one];
    if (next.start < first.end) return true;
    const added = textOf(next.words);
    if (first.start === first.end && next.start === first.start && next.start === next.end)
      return (
        !SENTENCE_END.test(textOf(old.slice(0, first.start))) &&
        ![first, next].every(({ words }) => /^[\n,;，；、]/.test(textOf(words)))
      );
    // "9" can't become "10" and "9.30".
    if (next.start === first.end && /^[^\s\p{L}\p{N}]?[\p{L}\p{N}]/u.test(added)) return true;
    const others = reworded(next);
    return reworded(first).some((sentence) => others.includes(sentence));
  };
}

/** Words with the look that the other one has given to those in whose place they stand: "13:00" is as bold as "13:30" was. */
function dressed(words: InlineItem[], old: InlineItem[], other: (InlineItem | undefined)[]): InlineItem[] {
  const looks = old.map((was, place) =>
    [was, other[place]].map((item) => (item?.type === "text" ? item.styles : {})),
  );
  return words.map((word, place) => {
    const [was = {}, now = {}] = looks[words.length === old.length ? place : 0] ?? [];
    const isLook = words.length === old.length || looks.every((look) => isSame(look, [was, now]));
    return word.type === "text" && isLook ? { ...word, styles: mergedProps(was, word.styles, now) } : word;
  });
}

/** The words of a line with the changes of both, or nothing if each has given the same sentence another word. */
export function joinedWords(
  ...texts: [old: InlineItem[], own: InlineItem[], newer: InlineItem[]]
): InlineItem[] | undefined {
  const [old = [], own = [], newer = []] = texts.map(wordItems);
  const [mine, theirs] = [versionOf(old, own), versionOf(old, newer)];
  const clash = clashesIn(old);
  if (mine.changes.some((change) => theirs.changes.some((other) => clash(change, other)))) return undefined;

  const isTheirs = (change: Change) => theirs.changes.some((other) => isSameChange(change, other));
  const changes = [
    ...theirs.changes.map((change) => ({ ...change, other: mine })),
    ...mine.changes.filter((change) => !isTheirs(change)).map((change) => ({ ...change, other: theirs })),
  ].sort((one, other) => one.start - other.start || one.end - other.end);
  const between = (start: number, end: number) =>
    dressed(
      theirs.keptIn(start, end).filter((word) => word !== undefined),
      old.slice(start, end),
      mine.keptIn(start, end),
    );
  let place = 0;
  const words = changes.flatMap(({ start, end, words, other }) => {
    const before = between(place, start);
    place = end;
    return [...before, ...dressed(words, old.slice(start, end), other.keptIn(start, end))];
  });
  return joinTexts([...words, ...between(place, old.length)]);
}
