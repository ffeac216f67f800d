import { likelyPairs } from "./likely-pairs";
import type { Part } from "./parts";

/** Texts with more headings are no plan, and it would take long to compare what stands below each. */
const MAX_SECTIONS = 1000;
/** A name above a day tells more than the same words within it. */
const TITLE_WEIGHT = 3;
/** So much more is a section like one with the same title, or with a name that no other one has. */
const SAME_TITLE = 0.3;
const SAME_NAME = 1;
/** Sections that are less alike are not the same. */
const MIN_SHARE = 0.1;

/** Each begins with its title, but for what stands above the first one. */
function sectionsOf<Each extends Part>(parts: Each[]): Each[][] {
  const sections: Each[][] = [[]];
  for (const part of parts)
    if (part.isTitle) sections.push([part]);
    else sections.at(-1)?.push(part);
  return sections;
}

/** The words of its title. The number of a day changes with the days before. */
const namesOf = ([title]: Part[]) => Array.from(title?.words ?? []).filter((word) => /^\p{L}/u.test(word));

/** How much each word tells about a section. */
function weightsOf(section: Part[]): Map<string, number> {
  const [names, [, ...lines]] = [namesOf(section), section];
  const words = lines.flatMap((line) => Array.from(line.words));
  return new Map([
    ...words.map((word): [string, number] => [word, 1]),
    ...names.map((name): [string, number] => [name, TITLE_WEIGHT]),
  ]);
}

function countsOf(sections: Map<string, number>[]): Map<string, number> {
  const counts = new Map<string, number>();
  for (const words of sections)
    for (const word of words.keys()) counts.set(word, (counts.get(word) ?? 0) + 1);
  return counts;
}

/**
 * Which sections of two texts are the same. What stands in them tells it: who adds a day before "Day 2" makes that one "Day 3".
 * Words of many sections, such as those of meals, tell little.
 */
export function sameSections<Old extends Part, Next extends Part>(
  old: Old[],
  next: Next[],
): [Old[], Next[]][] {
  const [[oldTop = [], ...olds], [newTop = [], ...news]] = [sectionsOf(old), sectionsOf(next)];
  if (Math.max(olds.length, news.length) > MAX_SECTIONS) return [[old, next]];
  const [before, now] = [olds.map(weightsOf), news.map(weightsOf)];
  const counts = [countsOf(before), countsOf(now)];
  const worthOf = (words: Map<string, number>, others = words) =>
    Array.from(words).reduce((sum, [word, weight]) => {
      const count = Math.max(...counts.map((each) => each.get(word) ?? 1));
      return sum + Math.min(weight, others.get(word) ?? 0) / count ** 2;
    }, 0);
  const titles = [olds, news].map((all) => all.map((section) => namesOf(section).join(" ")));
  const [oldNames, newNames] = titles.map((all) => countsOf(all.map((title) => new Map([[title, 1]]))));
  const isOnly = (name = "") => name !== "" && oldNames?.get(name) === 1 && newNames?.get(name) === 1;
  const worths = now.map((words) => worthOf(words));
  /** How much each new section is like this one. */
  const shares = before.map((words, from) => {
    const own = worthOf(words);
    return now.map((others, to) => {
      const isSameTitle = olds[from]?.[0]?.text === news[to]?.[0]?.text;
      const isSameName = titles[0]?.[from] === titles[1]?.[to] && isOnly(titles[0]?.[from]);
      const share = worthOf(words, others) / (Math.max(own, worths[to] ?? 0) + 1);
      return share + (isSameName ? SAME_NAME : isSameTitle ? SAME_TITLE : 0);
    });
  });
  const found = new Map<Next[], Old[]>(
    likelyPairs(olds, news, (section) =>
      (shares[olds.indexOf(section)] ?? []).map((share) => (share > MIN_SHARE ? share ** 2 : 0)),
    ),
  );
  // Then those that were moved.
  const left = new Set(olds);
  for (const was of found.values()) left.delete(was);
  const moved = olds.flatMap((was, from) =>
    news.map((section, to) => ({ share: shares[from]?.[to] ?? 0, was, section })),
  );
  for (const { share, was, section } of moved.sort((one, other) => other.share - one.share))
    if (share > MIN_SHARE && !found.has(section) && left.delete(was)) found.set(section, was);
  return [[oldTop, newTop], ...Array.from(found, ([section, was]): [Old[], Next[]] => [was, section])];
}
