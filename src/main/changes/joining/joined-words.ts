import { joinTexts } from "@shared/content/join-texts";
import type { InlineItem } from "@shared/content/page-document";
import { commonPlaces } from "../matching-parts";
import { isSame, mergedProps } from "./merged-value";

type TextItem = Extract<InlineItem, { type: "text" }>;
type Look = TextItem["styles"] & { href?: string };

/** A letter or another sign, or a whole mention. */
interface Sign {
  text: string;
  look: Look;
  mention?: InlineItem;
}

type Word = Sign[];

/** What one has made of the words from `start` to `end`. */
interface Change {
  start: number;
  end: number;
  words: Word[];
}

const textOf = (signs: Sign[] = []) => signs.map(({ text }) => text).join("");
const isLetter = (sign?: Sign) => sign !== undefined && !sign.mention && /[\p{L}\p{M}\p{N}]/u.test(sign.text);
const isChinese = (sign?: Sign) => /[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}]/u.test(sign?.text ?? "");
const isInWord = (sign?: Sign) => /^[:.,'’/-]$/.test(sign?.text ?? "");

const signsIn = ({ text, styles }: TextItem, link?: { href: string }): Sign[] =>
  Array.from(text, (sign) => ({ text: sign, look: { ...styles, ...link } }));

const signsOf = (items: InlineItem[]): Sign[] =>
  items.flatMap((item) => {
    if (item.type === "text") return signsIn(item);
    if (item.type === "link") return item.content.flatMap((words) => signsIn(words, { href: item.href }));
    return { text: JSON.stringify(item.props), look: {}, mention: item };
  });

/** "13:30" and "Ferry-boat" are one word each, and so is each blank and each Chinese sign. */
function wordsOf(signs: Sign[]): Word[] {
  const words: Word[] = [];
  for (const [at, sign] of signs.entries()) {
    const [first, last, next] = [signs[at - 2], signs[at - 1], signs[at + 1]];
    const isWithin = isInWord(sign) && isLetter(last) && isLetter(next);
    const isBehind = isLetter(last) || (isInWord(last) && isLetter(first));
    const goesOn = isWithin || (isLetter(sign) && isBehind);
    if (goesOn && !isChinese(sign) && !isChinese(last)) words.at(-1)?.push(sign);
    else words.push([sign]);
  }
  return words;
}

/** What one has made of some words, and which of them are still there. */
function versionOf(old: Word[], next: Word[]) {
  const common = commonPlaces(old.map(textOf), next.map(textOf));
  const changes: Change[] = [];
  let [start, first] = [0, 0];
  for (const [end, last] of [...common, [old.length, next.length] as const]) {
    if (end > start || last > first) changes.push({ start, end, words: next.slice(first, last) });
    [start, first] = [end + 1, last + 1];
  }
  const kept = new Map(common.map(([before, now]) => [before, next[now] ?? []]));
  const keptIn = (from: number, to: number) =>
    old.slice(from, to).flatMap((_, place) => kept.get(from + place) ?? []);
  return { changes, keptIn };
}

const isSameChange = (one: Change, other: Change) =>
  one.start === other.start &&
  one.end === other.end &&
  textOf(one.words.flat()) === textOf(other.words.flat());

/** Which sentence each word belongs to. The point in "9.30" ends none. */
function sentencesOf(words: Word[]): number[] {
  let sentence = 0;
  return words.map((word) => (/^[.!?。！？\n]$/.test(textOf(word)) ? sentence++ : sentence));
}

/**
 * Tells whether two changes can't stand in one line: "Bus at 9" and "Ferry at 10" must not become "Bus at 10". But one may add
 * to what the other words anew: "Ferry at 9" and "Boat at 9, platform 2".
 */
function clashesIn(old: Word[]): (one: Change, other: Change) => boolean {
  const sentences = sentencesOf(old);
  const reworded = ({ start, end }: Change) =>
    old
      .slice(start, end)
      .flatMap((word, place) => (isLetter(word[0]) ? (sentences[start + place] ?? []) : []));
  return (one, other) => {
    if (isSameChange(one, other)) return false;
    if (one.start < other.end && other.start < one.end) return true;
    const isAtOnePlace = one.start === other.start && one.end === other.end;
    // Whole sentences and lines can follow each other.
    if (isAtOnePlace)
      return (
        !/(?:^|[.!?。！？\n]\s*)$/.test(textOf(old.slice(0, one.start).flat())) &&
        [one, other].some(({ words }) => textOf(words[0]) !== "\n")
      );
    const others = reworded(other);
    return reworded(one).some((sentence) => others.includes(sentence));
  };
}

/** "13", ":" and "30". */
function runsOf(signs: Sign[]): Sign[][] {
  const runs: Sign[][] = [];
  for (const sign of signs) {
    const last = runs.at(-1);
    if (isLetter(sign) && isLetter(last?.[0])) last?.push(sign);
    else runs.push([sign]);
  }
  return runs;
}

/** Words with the look that the other one has given to those in whose place they stand: "13:00" is as bold as "13:30" was. */
function dressed(words: Sign[], old: Sign[], other: Sign[]): Sign[] {
  if (old.length !== other.length) return words;
  const looks = old.map((sign, place): [Look, Look] => [sign.look, other[place]?.look ?? sign.look]);
  if (textOf(words) === textOf(old))
    return words.map((sign, place) => {
      const [was, now] = looks[place] ?? [{}, {}];
      return { ...sign, look: mergedProps(was, sign.look, now) };
    });
  const [next, before] = [runsOf(words), runsOf(old)];
  let start = 0;
  return next.flatMap((run, place) => {
    const length = before[place]?.length ?? 0;
    const own = next.length === before.length ? looks.slice(start, start + length) : looks;
    start += length;
    const [first] = own;
    if (!first || own.some((each) => !isSame(each, first))) return run;
    return run.map((sign) => ({ ...sign, look: mergedProps(first[0], sign.look, first[1]) }));
  });
}

function itemsOf(signs: Sign[]): InlineItem[] {
  const items: InlineItem[] = [];
  for (const { text, look, mention } of signs) {
    const { href, ...styles } = look;
    const last = items.at(-1);
    if (mention) items.push(mention);
    else if (href === undefined) items.push({ type: "text", text, styles });
    else if (last?.type === "link" && last.href === href) last.content.push({ type: "text", text, styles });
    else items.push({ type: "link", href, content: [{ type: "text", text, styles }] });
  }
  return joinTexts(
    items.map((item) => (item.type === "link" ? { ...item, content: joinTexts(item.content) } : item)),
  );
}

/** The words of a line with the changes of both, or nothing if each has given the same sentence another word. */
export function joinedWords(
  old: InlineItem[],
  own: InlineItem[],
  newer: InlineItem[],
): InlineItem[] | undefined {
  const [was = [], drafted = [], written = []] = [old, own, newer].map((items) => wordsOf(signsOf(items)));
  const [mine, theirs] = [versionOf(was, drafted), versionOf(was, written)];
  const clash = clashesIn(was);
  if (mine.changes.some((change) => theirs.changes.some((other) => clash(change, other)))) return undefined;

  const isTheirs = (change: Change) => theirs.changes.some((other) => isSameChange(change, other));
  const changes = [
    ...theirs.changes.map((change) => ({ ...change, other: mine })),
    ...mine.changes.filter((change) => !isTheirs(change)).map((change) => ({ ...change, other: theirs })),
  ].sort((one, other) => one.start - other.start || one.end - other.end);
  const between = (start: number, end: number) =>
    dressed(theirs.keptIn(start, end), was.slice(start, end).flat(), mine.keptIn(start, end));
  let place = 0;
  const signs = changes.flatMap(({ start, end, words, other }) => {
    const before = between(place, start);
    place = end;
    return [...before, ...dressed(words.flat(), was.slice(start, end).flat(), other.keptIn(start, end))];
  });
  return itemsOf([...signs, ...between(place, was.length)]);
}
