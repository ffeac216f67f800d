import { commonPlaces } from "../matching-parts";
import { CLAUSES, isCut, LINES, partsOf, SENTENCES, textOf, WORDS, type Word, wordsOf } from "./field-words";
import { mergedValue } from "./merged-value";

/** What there was, what has become of it in a draft, and what somebody has made of it since. */
type Versions = [old: Word[], own: Word[], newer: Word[]];
type Join = (versions: Versions) => Word[] | undefined;

/** The places of the same words. Those of a sentence that both texts have belong to no other one. */
function commonWords(old: Word[], next: Word[]) {
  const lists = [old, next].map((words) => partsOf(words, SENTENCES));
  const [texts = [], nextTexts = []] = lists.map((sentences) => sentences.map(textOf));
  const shared = texts.filter((text) => nextTexts.includes(text));
  const [keys = [], nextKeys = []] = lists.map((sentences) =>
    sentences.flatMap((words) => {
      const sentence = shared.indexOf(textOf(words));
      return words.map(({ text }, n) => (sentence < 0 ? text : `${sentence}\n${n}`));
    }),
  );
  return commonPlaces(keys, nextKeys);
}

/** The places where a text can be cut, each with that in another version, or with two if something new stands between them. */
function cutsIn(old: Word[], next: Word[], between: RegExp) {
  const cuts = new Map<number, [before: number, behind: number]>();
  let [start, nextStart] = [0, 0];
  for (const [end, nextEnd] of [...commonWords(old, next), [old.length, next.length] as const]) {
    for (let place = start; place <= end; place++) {
      // Nobody knows which new words have come for which.
      if (!isCut(old, place, between) || (place > start && place < end && nextStart < nextEnd)) continue;
      // A new word belongs to the one before it: "Not allergic" and "Allergic to nuts" don't make "Not allergic to nuts".
      let behind = place === end ? nextEnd : nextStart;
      let before = place === start && between !== WORDS ? nextStart : behind;
      while (before < behind && !isCut(next, before, between)) before++;
      while (before < behind && !isCut(next, behind, between)) behind--;
      if (isCut(next, behind, between)) cuts.set(place, [before, behind]);
    }
    [start, nextStart] = [end + 1, nextEnd + 1];
  }
  return cuts;
}

/** Cuts the texts where all three can be cut. What both have changed is as `join` tells, if it can. */
function joinedBy(between: RegExp, [old, own, newer]: Versions, join: Join): Word[] | undefined {
  const [ownCuts, newerCuts] = [cutsIn(old, own, between), cutsIn(old, newer, between)];
  let [start, ownStart, newerStart] = [0, 0, 0];
  const parts = Array.from(ownCuts).flatMap(([place, cut]) => {
    const newerCut = newerCuts.get(place);
    if (!newerCut) return [];
    const was: Versions = [
      old.slice(start, place),
      own.slice(ownStart, cut[0]),
      newer.slice(newerStart, newerCut[0]),
    ];
    const added: Versions = [[], own.slice(...cut), newer.slice(...newerCut)];
    [start, ownStart, newerStart] = [place, cut[1], newerCut[1]];
    const isEnd = isCut(own, ownStart, LINES);
    return [merged(was, join), merged(added, () => bothOf(added, isEnd))];
  });
  return parts.includes(undefined) ? undefined : parts.flatMap((words) => words ?? []);
}

/** A stretch as the one who has changed it has left it. What one has taken out is there if the other one has changed it. */
function merged(stretch: Versions, join: Join): Word[] | undefined {
  const [old, own, newer] = stretch;
  const [was = "", mine = "", theirs = ""] = stretch.map(textOf);
  const text = mergedValue(was, mine, theirs, () => (mine && theirs ? undefined : mine || theirs));
  const words = text === undefined ? join(stretch) : text === mine ? own : newer;
  if (old.length === 0) return words;
  const signOf = ([before, ownSign = before, newerSign = before]: (string | undefined)[]) =>
    mergedValue(before, ownSign, newerSign, () => ownSign);
  const sign = signOf(stretch.map(([first]) => first?.sign));
  const stop = signOf(stretch.map((each) => each.at(-1)?.stop));
  return words?.map((word, n) => ({ ...word, ...(n === 0 && { sign }), ...(!words[n + 1] && { stop }) }));
}

/** What both have added in one place, the same only once if it ends a line: "Dr. Kim" needs its "Dr." beside "Dr. Lee". */
function bothOf([, own, newer]: Versions, isEnd: boolean): Word[] {
  const said = (words: Word[]) => `|${partsOf(words, SENTENCES).map(textOf).join("|")}|`;
  const unsaid = (words: Word[], others: Word[]) =>
    partsOf(words, LINES).flatMap((line) => (isEnd && said(others).includes(said(line)) ? [] : line));
  const mine = unsaid(own, newer);
  const theirs = unsaid(newer, mine);
  const isBelow = LINES.test(theirs[0]?.sign ?? "") && !LINES.test(mine[0]?.sign ?? "");
  return isBelow ? [...mine, ...theirs] : [...theirs, ...mine];
}

/** A record's text that two have changed. */
export function joinedField(texts: [string, string, string], isLong: boolean): string {
  const joined = joinedBy(SENTENCES, texts.map(wordsOf) as Versions, (sentence) => {
    const [old, own, newer] = sentence;
    const text = joinedBy(CLAUSES, sentence, (clause) => joinedBy(WORDS, clause, () => undefined));
    // Of two other numbers, it has the draft's. If one says more, such as "Call 34 at 9", both are there.
    const isMore = sentence.some(({ length }) => length !== old.length);
    return text ?? (isLong && isMore ? [...newer, ...own] : own);
  });
  const all = texts.join("");
  const [usualStop, blank] = /[。！？]/.test(all) ? ["。", ""] : [".", " "];
  const usualSign = texts[0] ? (/\n+/.exec(all)?.[0] ?? blank) : "\n\n";
  const written = joined?.map(({ text, sign = usualSign, stop }, n) => {
    const next = joined[n + 1];
    const isOpen = next && !CLAUSES.test(next.sign ?? usualSign);
    return (n > 0 ? sign : "") + text + (stop ?? (isOpen ? usualStop : ""));
  });
  return written?.join("") ?? "";
}

/** What a text hasn't said yet goes below it. */
export const withOthers = (text: string, other: string) => joinedField(["", other, text], true);
