import { diffArrays } from "diff";

/** Comparing takes the longer, the more differs. Beyond these, lists count as having nothing in common. */
const MAX_EDITS = 1000;

/** The places in both lists of what they have in common. Of equal ones, the first and the last belong together. */
export function commonPlaces<Value>(old: Value[], next: Value[]): [number, number][] {
  const shift = old.length - next.length;
  const start = next.findIndex((value, place) => value !== old[place]);
  const last = next.findLastIndex((value, place) => value !== old[place + shift]);
  const end = Math.max(last + 1, start, start - shift);
  // What only one of them has would make the comparison long.
  const placesOfShared = (list: Value[], other: Set<Value>) =>
    list.flatMap((value, place) => (other.has(value) ? place : []));
  const [olds, news] = [old.slice(0, end + shift), next.slice(0, end)];
  const [from, to] = [placesOfShared(olds, new Set(news)), placesOfShared(news, new Set(olds))];
  const changes = diffArrays(
    from.map((place) => old[place]),
    to.map((place) => next[place]),
    { maxEditLength: MAX_EDITS },
  );
  let [before, now] = [0, 0];
  const common = (changes ?? []).flatMap(({ added, removed, count }) => {
    const [first, second] = [before, now];
    if (!added) before += count;
    if (!removed) now += count;
    if (added || removed) return [];
    return from.slice(first, before).map((place, n): [number, number] => [place, to[second + n] ?? 0]);
  });
  return [...common, ...next.slice(end).map((_, n): [number, number] => [end + shift + n, end + n])];
}
