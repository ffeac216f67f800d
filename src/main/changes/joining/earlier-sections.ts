import { MONTH } from "@shared/util/day-number";
import { HALF, likelyPairs, type Part, partOf, sharesWith, wordsOf } from "../matching-parts";
import type { Piece } from "./merged-pieces";

/** What has the same title is worth more than all that only looks alike. */
const SAME_TITLE = 10_000;

const WEEKDAY =
  /^(?:(?:mon|tues|wednes|thurs|fri|satur|sun)day|mon|tue|wed|thu|fri|sat|sun|(?:mon|diens|donners|frei|sams|sonn)tag|mittwoch|mo|di|mi|do|fr|sa|so)$/i;

/** A day of a plan, with its heading and all that follows it. */
export interface Section<Each> extends Part {
  /** What its heading says besides numbers and dates, which change with the days before it. Then that with the one above. */
  titles: string[];
  pieces: Each[];
}

function titleOf({ key, words }: Piece): string {
  const isTitle = (word: string) => /^\p{L}/u.test(word) && !MONTH.test(word) && !WEEKDAY.test(word);
  return words ?? wordsOf(key).filter(isTitle).join(" ");
}

export function sectionsOf<Each extends Piece>(pieces: Each[]): Section<Each>[] {
  const sections: Each[][] = [[]];
  for (const piece of pieces)
    if (piece.isTitle) sections.push([piece]);
    else sections.at(-1)?.push(piece);
  let above: Piece[] = [];
  return sections.map((section, place) => {
    const head = place > 0 ? section[0] : undefined;
    const lines = head ? section.slice(1) : section;
    const part = partOf(lines.map(({ key, words = key }) => words).join(" "));
    if (!head) return { ...part, text: "", titles: [], pieces: section };
    above = [...above.filter(({ depth = 0 }) => depth < (head.depth ?? 0)), head];
    const title = titleOf(head);
    const titles = title ? [title, above.slice(-2).map(titleOf).join("\n")] : [];
    return { ...part, text: head.key, titles, pieces: section };
  });
}

/** Who adds a day may give the next ones other numbers, so what stands below a heading tells more than its words. */
function worthOfSection(section: Part, before: Part, shareOfMore: number): number {
  const sizes = [section.words.size, before.words.size];
  const share = (shareOfMore * Math.max(...sizes)) / Math.max(1, Math.min(...sizes));
  return share + (section.text === before.text ? 0.4 : 0);
}

/** What each key stands for, if it is there once. */
function onlyOnes<Value>(entries: [string, Value][]): Map<string, Value | undefined> {
  const found = new Map<string, Value | undefined>();
  for (const [key, value] of entries) found.set(key, found.has(key) ? undefined : value);
  return found;
}

/** Tells whether a heading was moved alone, and its lines stand below other ones now. */
function leftBehind<Each extends Piece>(before: Section<Each>[], sections: Section<Each>[]) {
  const linesOf = ({ pieces }: Section<Each>) => pieces.slice(1).map(({ key }) => key);
  const [old, next] = [before, sections].map((all) =>
    onlyOnes(
      all.flatMap((section) => linesOf(section).map((line): [string, Section<Each>] => [line, section])),
    ),
  );
  return (section: Section<Each>, was: Section<Each>) => {
    const lines = linesOf(was);
    const isElsewhere = (line: string) => old?.get(line) && (next?.get(line) ?? section) !== section;
    return lines.length > 0 && lines.every(isElsewhere);
  };
}

/** Words that several sections have, such as those of meals, don't tell which one it is. */
export function withoutCommonWords<Each>(
  before: Section<Each>[],
  sections: Section<Each>[],
): Section<Each>[] {
  const [seen, common] = [new Set<string>(), new Set<string>()];
  for (const { words } of before) for (const word of words) (seen.has(word) ? common : seen).add(word);
  return sections.map((section) => ({
    ...section,
    words: new Set(Array.from(section.words).filter((word) => !common.has(word))),
  }));
}

/** What each section was: one with its title, one in the same order, one that was moved, or else the next one behind the same. */
export function earlierOf<Each extends Piece>(before: Section<Each>[], sections: Section<Each>[]) {
  const isLeftBehind = leftBehind(before, sections);
  const found = new Map<Section<Each>, Section<Each>>();
  const left = new Set(before);
  function pair(section: Section<Each>, was?: Section<Each>): void {
    if (was && !found.has(section) && left.delete(was)) found.set(section, was);
  }
  for (const place of [0, 1]) {
    const [old, next] = [before, sections].map((all) =>
      onlyOnes(all.map((section) => [section.titles[place] ?? "", section])),
    );
    for (const [title, section] of next ?? []) {
      const was = old?.get(title);
      if (title && section && was && !isLeftBehind(section, was)) pair(section, was);
    }
  }
  const pairs = likelyPairs(before, sections, (section, was, share) => {
    if (found.get(section) === was) return SAME_TITLE;
    return left.has(was) && !found.has(section) ? worthOfSection(section, was, share) : 0;
  });
  for (const [section, was] of pairs) pair(section, was);
  const sharesOf = sharesWith(before);
  for (const section of sections.filter((each) => !found.has(each))) {
    const shares = sharesOf(section);
    pair(
      section,
      before.find((was, place) => left.has(was) && (shares[place] ?? 0) > HALF),
    );
  }
  let last = -1;
  for (const section of sections) {
    pair(section, before[last + 1]);
    const was = found.get(section);
    if (was) last = before.indexOf(was);
  }
  return found;
}
