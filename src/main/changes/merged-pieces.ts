/** Comparing takes a step for each pair of pieces. Where there are more, all that differs counts as changed. */
const MAX_PAIRS = 4_000_000;

/** The places of what stayed, in the old list and in the next one: as many as can be. */
function stayingPlaces(old: string[], next: string[]): [number, number][] {
  const shorter = Math.min(old.length, next.length);
  let start = 0;
  while (start < shorter && old[start] === next[start]) start++;
  let end = 0;
  while (end < shorter - start && old.at(-1 - end) === next.at(-1 - end)) end++;
  const [oldEnd, nextEnd] = [old.length - end, next.length - end];

  const staying = Array.from({ length: start }, (_, at): [number, number] => [at, at]);
  const width = nextEnd - start + 1;
  const pairs = (oldEnd - start + 1) * width;
  if (pairs <= MAX_PAIRS) {
    /** How much can stay from two places on. */
    const counts = new Uint32Array(pairs);
    const placeOf = (one: number, other: number) => (one - start) * width + other - start;
    const count = (one: number, other: number) => counts[placeOf(one, other)] ?? 0;
    for (let one = oldEnd - 1; one >= start; one--) {
      for (let other = nextEnd - 1; other >= start; other--) {
        const isSame = old[one] === next[other];
        counts[placeOf(one, other)] = isSame
          ? count(one + 1, other + 1) + 1
          : Math.max(count(one + 1, other), count(one, other + 1));
      }
    }
    let [one, other] = [start, start];
    while (one < oldEnd && other < nextEnd) {
      if (old[one] === next[other]) staying.push([one++, other++]);
      else if (count(one + 1, other) >= count(one, other + 1)) one++;
      else other++;
    }
  }
  for (; end > 0; end--) staying.push([old.length - end, next.length - end]);
  return staying;
}

/** What is left of a list, and what was put in behind each of its places; before all of them, at -1. */
function editsOf(old: string[], next: string[]) {
  const staying = stayingPlaces(old, next);
  const added = new Map<number, string[]>();
  let [last, from] = [-1, 0];
  for (const [place, other] of [...staying, [old.length, next.length] as const]) {
    added.set(last, next.slice(from, other));
    [last, from] = [place, other + 1];
  }
  return { left: new Set(staying.map(([place]) => place)), added };
}

/** Whether nothing was taken out or written anew. */
export const isOnlyAdded = (old: string[], next: string[]) => stayingPlaces(old, next).length === old.length;

/**
 * A list that two have changed, with the changes of both. What both have written anew stands there twice, the newer
 * version first.
 */
export function mergedPieces(old: string[], own: string[], newer: string[]): string[] {
  const [mine, theirs] = [editsOf(old, own), editsOf(old, newer)];
  return ["", ...old].flatMap((piece, at) => {
    const place = at - 1;
    const [added, others] = [mine.added.get(place) ?? [], theirs.added.get(place) ?? []];
    const isSame = added.join("\n") === others.join("\n");
    const stays = mine.left.has(place) && theirs.left.has(place);
    return [...(stays ? [piece] : []), ...others, ...(isSame ? [] : added)];
  });
}
