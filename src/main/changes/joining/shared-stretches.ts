import { commonPlaces } from "../matching/common-places";
import { wordsOf } from "../matching/parts";

/** What there was, what has become of it in a draft, and what somebody has made of it since. */
export type Versions<Value> = [old: Value, own: Value, newer: Value];

type Places = [place: number, nextPlace: number];

/** The places of parts that have words in common, in the order of both lists. */
function alikePlaces(old: string[], next: string[]): Places[] {
  // What has come for a single part needs no comparing.
  if (old.length <= 1 && next.length <= 1) return [];
  const [words = [], nextWords = []] = [old, next].map((parts) =>
    parts.flatMap((part, place) =>
      wordsOf(part).flatMap((word) => (/[\p{L}\p{N}]/u.test(word) ? { word, place } : [])),
    ),
  );
  const common = commonPlaces(
    words.map(({ word }) => word),
    nextWords.map(({ word }) => word),
  );
  return common.map(([n, nextN]) => [words[n]?.place ?? 0, nextWords[nextN]?.place ?? 0]);
}

/** The places of what belongs together, and at last the ends of both lists. */
function matchingPlaces(old: string[], next: string[]): Places[] {
  // What is the same comes before what is alike, but a number such as "1." may stand anywhere.
  const same = commonPlaces(old, next).filter(([place]) => /\p{L}/u.test(old[place] ?? ""));
  let [start, nextStart] = [0, 0];
  return [...same, [old.length, next.length] as Places].flatMap(([place, nextPlace]) => {
    const alike = alikePlaces(old.slice(start, place), next.slice(nextStart, nextPlace));
    const between = alike.map(([n, nextN]): Places => [start + n, nextStart + nextN]);
    [start, nextStart] = [place + 1, nextPlace + 1];
    return [...between, [place, nextPlace]];
  });
}

/**
 * The places where a list can be cut, each with that in another version, or with two if something new stands between them.
 * "A. B. C." can't be cut behind "A." if the other one is "A and B. C."
 */
function cutsIn(old: string[], next: string[]): Map<number, [before: number, behind: number]> {
  const cuts = new Map<number, [number, number]>();
  let [start, nextStart] = [0, 0];
  for (const [place, nextPlace] of matchingPlaces(old, next)) {
    const [count, nextCount] = [place - start, nextPlace - nextStart];
    if (count === 0 && nextCount >= 0) cuts.set(place, [nextStart, nextPlace]);
    if (count > 0 && nextCount >= 0) {
      // Either each is gone, or one has come for each. Otherwise nobody knows what has come for which.
      const step = nextCount === 0 || nextCount === count ? 1 : count;
      for (let n = 0; n <= count; n += step) {
        const cut = nextStart + (n === count ? nextCount : Math.min(n, nextCount));
        cuts.set(start + n, [cut, cut]);
      }
    }
    [start, nextStart] = [Math.max(start, place + 1), Math.max(nextStart, nextPlace + 1)];
  }
  return cuts;
}

/** Three lists, cut wherever all three can be cut. What is new in such a place is a stretch for itself. */
export function sharedStretches<Part extends { text: string }>(lists: Versions<Part[]>): Versions<Part[]>[] {
  const [old, own, newer] = lists;
  const [texts = [], ownTexts = [], newerTexts = []] = lists.map((parts) => parts.map(({ text }) => text));
  const [ownCuts, newerCuts] = [cutsIn(texts, ownTexts), cutsIn(texts, newerTexts)];
  let [start, ownStart, newerStart] = [0, 0, 0];
  return Array.from({ length: old.length + 1 }).flatMap((_, place): Versions<Part[]>[] => {
    const [ownCut, newerCut] = [ownCuts.get(place), newerCuts.get(place)];
    if (!ownCut || !newerCut) return [];
    const stretch: Versions<Part[]> = [
      old.slice(start, place),
      own.slice(ownStart, ownCut[0]),
      newer.slice(newerStart, newerCut[0]),
    ];
    [start, ownStart, newerStart] = [place, ownCut[1], newerCut[1]];
    return [stretch, [[], own.slice(...ownCut), newer.slice(...newerCut)]];
  });
}
