import { commonPlaces } from "@shared/util/common-places";
import { plainText, type TextPart, textPart } from "./text-parts";

/** A word, or all of a part that another version has, too. */
interface Words {
  text: string;
  /** The places of the first and the last one among all words. */
  first: number;
  last: number;
  /** The place of what they stand in. */
  part: number;
}

function wordsIn(parts: TextPart[], others: TextPart[]): Words[] {
  const known = new Set(others.map(({ text }) => text));
  let place = 0;
  return parts.flatMap(({ text, items }, part) => {
    const found =
      plainText(items)
        .toLowerCase()
        .match(/(?<!\uFDD0\d*)[\p{L}\p{N}]+/gu) ?? [];
    const words = found.map((word) => ({ text: word, first: place, last: place++, part }));
    const [first, last] = [words[0], words.at(-1)];
    return first && last && known.has(text) ? { ...first, text, last: last.last } : words;
  });
}

/** Words that both versions have, with none between them that both have, too. */
interface Step {
  old: [Words, Words];
  now: [Words, Words];
}

function stepsTo(next: TextPart[], old: TextPart[]): Step[] {
  const [before, now] = [wordsIn(old, next), wordsIn(next, old)];
  const textsOf = (words: Words[]) => words.map(({ text }) => text);
  const common = commonPlaces(textsOf(before), textsOf(now)).flatMap(([from, to]) => {
    const [was, is] = [before[from], now[to]];
    return was && is ? { was, is } : [];
  });
  // What is new may have a word in common with the part above it.
  const [all, known] = [now, common.map(({ is }) => is)].map((words) => {
    const counts = next.map(() => 0);
    for (const { part } of words) counts[part] = (counts[part] ?? 0) + 1;
    return counts;
  }) as [number[], number[]];
  const kept = common.filter(({ is: { part } }) => (known[part] ?? 0) >= (all[part] ?? 0) / 3);
  return kept.slice(1).flatMap(({ was, is }, n) => {
    const above = kept[n];
    return above ? { old: [above.was, was], now: [above.is, is] } : [];
  });
}

const isApart = ([one, next]: [Words, Words]) => one.part !== next.part;
const isTorn = ({ old, now }: Step) => isApart(old) !== isApart(now);

/** Behind which old words there can be the break. */
const placesIn = ({ old: [one, next] }: Step) =>
  Array.from({ length: next.first - one.last }, (_, place) => one.last + place);

/**
 * Who makes two lines of "Bus at 9. Then a boat." has changed none of its words, and somebody else may have. So what was torn, or
 * made one, counts as one until all is joined.
 */
export function wholeParts(texts: TextPart[][]): TextPart[][] {
  const [old = []] = texts;
  if (texts.every((parts) => parts.length < 2)) return texts;
  const steps = texts.map((parts) => stepsTo(parts, old));
  const torn = new Set(steps.flat().filter(isTorn).flatMap(placesIn));
  return texts.map((parts, version) => {
    const whole = (steps[version] ?? []).filter((step) => placesIn(step).some((place) => torn.has(place)));
    const groups: TextPart[][] = [];
    for (const [place, part] of parts.entries()) {
      const goesOn = whole.some(({ now: [one, next] }) => one.part < place && place <= next.part);
      if (!goesOn) groups.push([]);
      groups.at(-1)?.push(part);
    }
    return groups.flatMap((group) => (group[1] ? textPart(group) : group));
  });
}
