import { commonPlaces } from "@shared/util/common-places";
import { likelyPairs } from "./likely-pairs";
import { type Part, sharesWith } from "./parts";
import { sameSections } from "./same-sections";

/** Two parts that share more of their words are versions of one. */
export const HALF = 0.5;

/** What has most words in common, and headings, which may be worded anew. */
function worthOfWords(part: Part, before: Part, share: number): number {
  if (part.type === "heading" && before.type === "heading") return 1 + share;
  return share > HALF ? share : 0;
}

const worthOfKind = (part: Part, before: Part, share: number) => (part.type === before.type ? 1 + share : 0);

/** "Tom: room 12, vegan" is "Tom" with more behind it. */
function isMore(words: string[], before: Part): boolean {
  const first = Array.from(before.words);
  return first.length > 0 && first.every((word, place) => word === words[place]);
}

/** What best belongs together in the order of both lists. */
function alikePairs<Old extends Part, Next extends Part>(
  old: Old[],
  next: Next[],
  worthOf: typeof worthOfWords,
) {
  const sharesOf = sharesWith(next);
  return likelyPairs(old, next, (before) => {
    const shares = sharesOf(before);
    return next.map((part, place) => worthOf(part, before, shares[place] ?? 0));
  });
}

/** Up to the next heading, which has what follows it to itself. */
function aboveHeading<Each extends Part>(parts: Each[]): Each[] {
  const end = parts.findIndex(({ type }) => type === "heading");
  return end < 0 ? parts : parts.slice(0, end);
}

/**
 * What each part was before: one with the same words or most of them, or else one of its kind that stood between the same
 * others. "in place" takes what stood there, where as many stand there as before.
 */
export function matches<Old extends Part, Next extends Part>(
  old: Old[],
  next: Next[],
  where: "anywhere" | "in place" = "anywhere",
): Map<Next, Old> {
  const found = new Map<Next, Old>();
  const left = new Set(old);
  function pair(part?: Next, before?: Old): void {
    if (part && before && !found.has(part) && left.delete(before)) found.set(part, before);
  }
  const textsOf = (parts: Part[]) => parts.map(({ text }) => text);
  /** Of what has no match yet, between what has one. */
  function pairBetween(pairsOf: (olds: Old[], news: Next[]) => [Next, Old | undefined][]): void {
    let [start, first] = [0, 0];
    const known = commonPlaces<Part>(
      old,
      next.map((part) => found.get(part) ?? part),
    );
    for (const [before, now] of [...known, [old.length, next.length] as const]) {
      const olds = old.slice(start, before).filter((part) => left.has(part));
      const news = next.slice(first, now).filter((part) => !found.has(part));
      for (const [part, was] of pairsOf(olds, news)) pair(part, was);
      [start, first] = [before + 1, now + 1];
    }
  }

  // A page and its own text say the same in the same order, whatever begins a section in either.
  const sections: [Old[], Next[]][] = where === "in place" ? [[old, next]] : sameSections(old, next);
  for (const [was, section] of sections) {
    if (section[0]?.isTitle) pair(section[0], was[0]);
    for (const [before, now] of commonPlaces(textsOf(was), textsOf(section))) pair(section[now], was[before]);
  }
  const texts = new Set(textsOf(Array.from(left)));
  const sameAs = ({ text }: Part) => Array.from(left).find((part) => part.text === text);
  for (const part of next) if (!found.has(part) && texts.has(part.text)) pair(part, sameAs(part));
  const sharesOf = sharesWith(old);
  // Of "Call" and "Call", each with another name that the text has left out, the nearer one is meant.
  const distance = (place: number, before: number) =>
    Math.min(Math.abs(place - before), Math.abs(next.length - place - (old.length - before)));
  for (const [at, part] of next.entries()) {
    if (found.has(part)) continue;
    const words = Array.from(part.words);
    const alike: { before: Old; share: number; distance: number }[] = [];
    sharesOf(part).forEach((share, place) => {
      const before = share > 0 && old[place];
      if (before && left.has(before) && (share > HALF || isMore(words, before)))
        alike.push({ before, share, distance: distance(at, place) });
    });
    const [most] = alike.sort((one, other) => other.share - one.share || one.distance - other.distance);
    pair(part, most?.before);
  }
  if (where === "in place") {
    pairBetween((olds, news) => (olds.length === news.length ? news.map((part, n) => [part, olds[n]]) : []));
  } else {
    pairBetween((olds, news) => alikePairs(olds, news, worthOfWords));
    pairBetween((olds, news) => alikePairs(aboveHeading(olds), aboveHeading(news), worthOfKind));
  }
  return found;
}
