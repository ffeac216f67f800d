import { textItem } from "@shared/markdown/markdown-words";
import { commonPlaces } from "@shared/util/common-places";
import { CLAUSES, cutsOf, LINES, minus, partsOf, SENTENCES, textOf, type Word, wordsOf } from "./field-words";
import { joinedOneLine } from "./joined-one-line";
import { joinedText, type Texts } from "./joined-text";
import { mergedValue } from "./merged-value";
import { markSteps, plainText, unmarkSteps } from "./text-parts";
import { withCorrections } from "./with-corrections";

/** What there was, what has become of it in a draft, and what somebody has made of it since. */
type Versions = [old: Word[], own: Word[], newer: Word[]];
type JoinVersions = (versions: Versions) => Word[] | undefined;

/** The places of the same words, and the ends. Those of a clause that both texts have belong to no other one. */
function commonWords(old: Word[], next: Word[]) {
  const keys = new Map<Word, string>();
  const [parts, nextParts] = [partsOf(old, CLAUSES), partsOf(next, CLAUSES)];
  const nextTexts = nextParts.map(textOf);
  const shared = parts.map(textOf).filter((text) => nextTexts.includes(text));
  for (const part of [...parts, ...nextParts]) {
    const place = shared.indexOf(textOf(part));
    if (place >= 0) for (const [n, word] of part.entries()) keys.set(word, `${place}\n${n}`);
  }
  const keysOf = (words: Word[]) => words.map((word) => keys.get(word) ?? word.text);
  return [...commonPlaces(keysOf(old), keysOf(next)), [old.length, next.length] as const];
}

/**
 * The places where a text can be cut, each with that in another version, or with two if something new stands between them. With
 * no `between`, they are before the words that both have, but not before "12": no number is made that nobody has written.
 */
function cutsIn(old: Word[], next: Word[], between?: RegExp) {
  const cuts = new Map<number, [before: number, behind: number]>();
  let [start, nextStart] = [0, 0];
  const isKept = (place: number) => between || !/^\P{L}+$/u.test(old[place]?.text ?? "");
  for (const [end, nextEnd] of commonWords(old, next).filter(([place]) => isKept(place))) {
    const places = between ? cutsOf(old, between, start, end) : [end];
    const others = between ? cutsOf(next, between, nextStart, nextEnd) : [nextEnd];
    for (const [n, place] of places.entries()) {
      // Two sentences that have come for two are cut between them. Of three for two, nobody knows which has come for which.
      const same = places.length === others.length ? n : undefined;
      const before = others.at(same ?? (n > 0 ? -1 : 0));
      const behind = others.at(same ?? (places[n + 1] ? 0 : -1));
      if (before !== undefined && behind !== undefined && before <= behind) cuts.set(place, [before, behind]);
    }
    [start, nextStart] = [end + 1, nextEnd + 1];
  }
  return cuts;
}

/** Cuts the texts where all three can be cut. What both have changed is as `join` tells, if it can. */
function joinedBy(
  between: RegExp | undefined,
  [old, own, newer]: Versions,
  join: JoinVersions,
): Word[] | undefined {
  const [ownCuts, newerCuts] = [cutsIn(old, own, between), cutsIn(old, newer, between)];
  let [start, mine, theirs] = [0, 0, 0];
  const parts = Array.from(ownCuts).flatMap(([place, cut]) => {
    const next = newerCuts.get(place);
    if (!next) return [];
    const was: Versions = [old.slice(start, place), own.slice(mine, cut[0]), newer.slice(theirs, next[0])];
    const added: Versions = [[], own.slice(...cut), newer.slice(...next)];
    [start, mine, theirs] = [place, cut[1], next[1]];
    return [merged(was, join), merged(added, () => bothOf(added, old))];
  });
  return parts.includes(undefined) ? undefined : parts.flatMap((words) => words ?? []);
}

/** A stretch as the one who has changed it has left it. What one has taken out is there if the other one has changed it. */
function merged(stretch: Versions, join: JoinVersions): Word[] | undefined {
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

/** What isn't in the lines of others: of "Has a dog. No nuts." that's "No nuts." if they have the line "Has a dog." */
function unsaid(words: Word[], others: Word[]): Word[] {
  const said = (line: Word[]) => `|${partsOf(line, SENTENCES).map(textOf).join("|")}|`;
  return partsOf(words, LINES).flatMap((line) => {
    const isKnown = (other: Word[]) => said(other).includes(said(line)) || said(line).includes(said(other));
    return minus(line, partsOf(others, LINES).filter(isKnown).flat(), SENTENCES);
  });
}

/** What both have added in one place, and the same only once. */
function bothOf([, own, newer]: Versions, old: Word[]): Word[] {
  const [first, ...others] = minus(own, newer, SENTENCES);
  if (!first) return newer;
  const [sign = "", newerSign = ""] = [first.sign, newer[0]?.sign];
  // Of "Ana: vegan" and "Ana: ill", one goes on with the other's.
  const isListed = sign.startsWith(":") && newerSign.startsWith(":");
  const mine = [isListed ? { ...first, sign: ", " } : first, ...others];
  const has = (words: Word[], wanted: string) => words.some((word) => word.sign === wanted);
  // To "Ruth - vegan", " - no nuts" adds something about her, and ", Tom - ill" adds somebody else.
  const goesOn = CLAUSES.test(sign) && has(old, sign) && has(newer, sign) && !has(mine, newerSign);
  return goesOn ? [...mine, ...newer] : [...newer, ...mine];
}

/** A clause that one has worded anew, with what the other one has only corrected in it. */
function correctedClause(clause: Versions, sentence: Versions): Word[] | undefined {
  const [old = "", own = "", newer = ""] = clause.map(textOf);
  const [was = "", mine = "", theirs = ""] = sentence.map(textOf);
  const text =
    withCorrections(own, old, newer, [was, mine]) ?? withCorrections(newer, old, own, [was, theirs]);
  return text === undefined ? undefined : wordsOf(text);
}

/** Sentences that both have changed, clause by clause and word by word. Of the same words, it has the draft's clause. */
function joinedSentences(stretch: Versions, isLong: boolean, mayBeList: boolean): Word[] {
  const [old, own, newer] = stretch;
  const corrected = correctedClause(stretch, stretch);
  if (corrected) return corrected;
  const list =
    mayBeList &&
    joinedOneLine([textOf(old), textOf(own), textOf(newer)], (lines) => joinedField(lines, isLong));
  if (list) return wordsOf(list);
  const joinedClause: JoinVersions = (clause) => joinedBy(undefined, clause, () => undefined);
  // What stands before and behind a sentence is none of its clauses', as another one may be the first or last now.
  const sentences = stretch.map((each) => wordsOf(textOf(each))) as Versions;
  const joined = joinedBy(
    CLAUSES,
    sentences,
    (clause) => joinedClause(clause) ?? correctedClause(clause, stretch),
  );
  // Of "Hotel A / Hotel B", each may have kept another one.
  if (joined) return joined.length > 0 ? joined : own;
  const [was = [], words = []] = [old, newer].map((each) => each.map(({ text }) => text.toLowerCase()));
  const saysMore = textOf(newer).startsWith(textOf(old)) || !words.some((word) => was.includes(word));
  // Both are there if the user has made "Has a dog." of "Is 40.", or "Call 123 and ask for Ben." of two sentences.
  if (isLong && (saysMore || stretch.some((each) => partsOf(each, SENTENCES).length > 1)))
    return [...newer, ...minus(own, old, SENTENCES)];
  // Of the addresses "Rua B, 5, Horta" and "Rua C, 12, Faro", none is made that nobody has written.
  const mine = joinedBy(CLAUSES, sentences, (clause) => joinedClause(clause) ?? clause[1]) ?? own;
  return minus(own, mine, CLAUSES).length > 0 ? own : mine;
}

/** A line that two have changed, or several that count as one. */
function joinedLine(texts: string[], isLong: boolean, hasOthers: boolean): string | undefined {
  const versions = texts.map(wordsOf) as Versions;
  // "Ana: ill; Tom: late, Apt. 4" seems to be two sentences, and the others have one.
  const mayBeList = new Set(versions.map((each) => partsOf(each, SENTENCES).length)).size === 1;
  const joined =
    joinedBy(SENTENCES, versions, (stretch) => joinedSentences(stretch, isLong, mayBeList)) ?? [];
  // Among other lines, two that have nothing in common are lines of their own.
  if (hasOthers && joined.length === versions[1].length + versions[2].length) return undefined;
  const all = texts.join("");
  const [usualStop, usualSign] = /[。！？]/.test(all) ? ["。", ""] : [".", " "];
  // Who has made "Trains." "Trains and hikes" wants no full stop behind "Boats" either, if that is last now.
  const [was, own, newer] = versions.map((words) => (words.length > 0 ? words.at(-1)?.stop : "."));
  const end = mergedValue(was, own, newer, () => own) && joined.at(-1)?.stop;
  const written = joined.map(({ text, sign = usualSign, stop }, n) => {
    const next = joined[n + 1];
    const isOpen = next && !CLAUSES.test(next.sign ?? usualSign);
    const usual = (next ? stop : end) ?? (isOpen ? usualStop : "");
    // "p.m." keeps its point, and a full stop has no comma behind it.
    const isShort = /\.\p{L}$/u.test(text) && all.includes(`${text}.`);
    const isStray = /^\S/.test(next?.sign ?? "") && !all.includes(`${text}${usual}${next?.sign}`);
    return (n > 0 ? sign : "") + text + (isShort ? usual || "." : isStray ? "" : usual);
  });
  return written.join("");
}

/** A record's text that two have changed. */
export function joinedField(texts: [string, string, string], isLong: boolean): string {
  const versions = markSteps(texts).map((text) => [textItem(text)]) as Texts;
  const hasLines = texts.some((text) => text.trim().includes("\n"));
  const joined = joinedText(versions, (...line) => {
    const text = joinedLine(line.map(plainText).map(unmarkSteps), isLong, hasLines);
    return text === undefined ? text : [textItem(text)];
  });
  return joined ? unmarkSteps(plainText(joined)) : `${texts[2]}\n${texts[1]}`;
}

/** What a text hasn't said yet goes below it. */
export function withOthers(text: string, other: string): string {
  const others = unsaid(wordsOf(other), wordsOf(text));
  return [text, textOf(others) + (others.at(-1)?.stop ?? "")].filter(Boolean).join("\n\n");
}
