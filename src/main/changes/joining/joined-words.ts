import { joinTexts } from "@shared/content/join-texts";
import type { InlineItem } from "@shared/content/page-document";
import { HALF } from "@shared/matching/matches";
import { commonPlaces } from "@shared/util/common-places";
import { wordItems, writtenItem } from "../blocks/kept-block";
import { isCorrected } from "./corrected-word";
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
    keptIn: (from: number, to: number) => old.slice(from, to).map((word, n) => kept.get(from + n) ?? word),
  };
}

/** Whether one has written there what the other has, or more: "Ana Silva" behind "Name:", and "Ana". */
const hasAllOf = (one: Change, other: Change) =>
  one.start === other.start &&
  one.end === other.end &&
  other.words.every((word, place) => textOf([word]) === textOf(one.words.slice(place, place + 1)));

const hasLetters = (text: string) => /[\p{L}\p{N}]/u.test(text);

/** The places of the words that have become other ones. Those that are only gone say nothing else. */
function rewordedIn(old: InlineItem[], { start, end, words }: Change): number[] {
  const text = textOf(words);
  if (!hasLetters(text) || isCorrected(textOf(old.slice(start, end)), text)) return [];
  return old.slice(start, end).flatMap((word, place) => (hasLetters(writtenItem(word)) ? start + place : []));
}

/** Whether most words of a text are other ones, so that it is about something else. */
export function isOtherText(old: InlineItem[], next: InlineItem[]): boolean {
  const [was, now] = [wordItems(old), wordItems(next)];
  const reworded = versionOf(was, now).changes.flatMap((change) => rewordedIn(was, change));
  return reworded.length > HALF * was.filter((word) => hasLetters(writtenItem(word))).length;
}

/** Between such, whole sentences and lines can follow each other. */
const SENTENCE_END = /[.!?。！？\n\u2029]\s*$/;
/** What goes on with an enumeration, or is a line of its own. */
const GOES_ON = /^[\n,;，；、]/;
const WHOLE_SENTENCE = /^(?![.!?。！？]).*[.!?。！？]\s*$/s;
const SIGNS = /^[\p{P}\s]*$/u;

/**
 * Tells whether two changes can't stand in one line: "Bus at 9" and "Ferry at 10" must not become "Bus at 10". But one may add
 * to what the other words anew: "Ferry at 9" and "Boat at 9, platform 2".
 */
function clashesIn(old: InlineItem[]): (one: Change, other: Change) => boolean {
  const texts = old.map(writtenItem);
  let count = 0;
  // The point in "9.30" ends no sentence.
  const sentences = texts.map((text, place) =>
    SENTENCE_END.test(text) && !/^[.!?][\p{L}\p{N}]/u.test(text + (texts[place + 1] ?? "")) ? count++ : count,
  );
  const sentencesOf = (change: Change) => rewordedIn(old, change).map((place) => sentences[place]);
  return (one, other) => {
    const [first, next] = one.start < other.start || one.end < other.end ? [one, other] : [other, one];
    if (hasAllOf(first, next) || hasAllOf(next, first)) return false;
    // What both have taken out is gone.
    if (first.words.length === 0 && next.words.length === 0) return false;
    if (next.start < first.end) return true;
    const added = [first, next].map(({ words }) => textOf(words));
    if (next.start === next.end && first.start === next.start) {
      const isBetween = SENTENCE_END.test(textOf(old.slice(0, next.start)));
      const isAll = (pattern: RegExp) => added.every((text) => pattern.test(text));
      return (
        !isBetween && !isAll(GOES_ON) && !isAll(WHOLE_SENTENCE) && !added.some((text) => SIGNS.test(text))
      );
    }
    // "9" can't become "10" and "9.30".
    if (
      next.start === next.end &&
      next.start === first.end &&
      /^[^\s\p{L}\p{N}]?[\p{L}\p{N}]/u.test(added[1] ?? "")
    )
      return true;
    const others = sentencesOf(next);
    return sentencesOf(first).some((sentence) => others.includes(sentence));
  };
}

/** Words with the look that the other one has given to all in whose place they stand: "13:00" is as bold as "13:30" was. */
function dressed(words: InlineItem[], old: InlineItem[], other: InlineItem[]): InlineItem[] {
  const looks = old.map((was, place) =>
    [was, other[place]].map((item) => (item?.type === "text" ? item.styles : {})),
  );
  const isForEach = words.length === old.length;
  return words.map((word, place) => {
    const [was = {}, now = {}] = looks[isForEach ? place : 0] ?? [];
    const isMeant = isForEach || looks.every((look) => isSame(look, [was, now]));
    return word.type === "text" && isMeant ? { ...word, styles: mergedProps(was, word.styles, now) } : word;
  });
}

/** What one has taken out stays if the other one has changed something in it. */
const withoutUndone = (changes: Change[], others: Change[]) =>
  changes.filter(
    ({ start, end, words }) =>
      words.length > 0 ||
      !others.some((other) => other.words.length > 0 && other.start < end && start < other.end),
  );

/** The words of a line with the changes of both, or nothing if each has given the same sentence another word. */
export function joinedWords(
  ...texts: [old: InlineItem[], own: InlineItem[], newer: InlineItem[]]
): InlineItem[] | undefined {
  const [old = [], own = [], newer = []] = texts.map(wordItems);
  const [mine, theirs] = [versionOf(old, own), versionOf(old, newer)];
  const drafted = withoutUndone(mine.changes, theirs.changes);
  const written = withoutUndone(theirs.changes, mine.changes);
  const clash = clashesIn(old);
  if (drafted.some((change) => written.some((other) => clash(change, other)))) return undefined;

  const isMore = (one: Change, other: Change) => hasAllOf(one, other) && !hasAllOf(other, one);
  const changes = [
    ...written
      .filter((change) => !drafted.some((other) => isMore(other, change)))
      .map((change) => ({ ...change, other: mine })),
    ...drafted
      .filter((change) => !written.some((other) => hasAllOf(other, change)))
      .map((change) => ({ ...change, other: theirs })),
  ].sort((one, other) => one.start - other.start || one.end - other.end);
  const between = (start: number, end: number) =>
    dressed(theirs.keptIn(start, end), old.slice(start, end), mine.keptIn(start, end));
  let place = 0;
  const words = changes.flatMap(({ start, end, words, other }) => {
    const before = between(place, start);
    place = Math.max(place, end);
    return [...before, ...dressed(words, old.slice(start, end), other.keptIn(start, end))];
  });
  return joinTexts([...words, ...between(place, old.length)]);
}
