/** Comparing each with each takes the longer, the more there are. Beyond this, lists count as having nothing in common. */
const MAX_PAIRS = 1_000_000;

interface Pairs<Old, Next> {
  worth: number;
  pair?: [Next, Old];
  others?: Pairs<Old, Next>;
}

/** What best belongs together in the order of both lists. `worthsOf` tells how well an old one goes with each of the next. */
export function likelyPairs<Old, Next>(
  old: Old[],
  next: Next[],
  worthsOf: (before: Old) => number[],
): [Next, Old][] {
  if (old.length * next.length > MAX_PAIRS) return [];
  const none: Pairs<Old, Next> = { worth: 0 };
  /** The best ones up to each place of `next`. */
  let best: Pairs<Old, Next>[] = [];
  for (const before of old) {
    const worths = worthsOf(before);
    let [row, others] = [none, none];
    best = next.map((now, place) => {
      const above = best[place] ?? none;
      const worth = others.worth + (worths[place] ?? 0);
      if (above.worth > row.worth) row = above;
      if (worth > row.worth) row = { worth, pair: [now, before], others };
      others = above;
      return row;
    });
  }
  const pairs: [Next, Old][] = [];
  for (let last = best.at(-1); last?.pair; last = last.others) pairs.push(last.pair);
  return pairs;
}
