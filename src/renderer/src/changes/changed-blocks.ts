import { canonicalChange } from "@shared/util/canonical";
import type { ShownBlock } from "./page-blocks";

/** One place in a page. A block that moved leaves one place and comes to another. */
interface BlockPair {
  before?: ShownBlock;
  after?: ShownBlock;
  isChanged: boolean;
}

/** The blocks that a change alters, each run of them after the unchanged block that it follows. */
export function changedBlocks(before: ShownBlock[], after: ShownBlock[]): BlockPair[] {
  const pairs = pairBlocks(before, after);
  return pairs.filter((pair, place) => pair.isChanged || pairs[place + 1]?.isChanged);
}

function pairBlocks(before: ShownBlock[], after: ShownBlock[]): BlockPair[] {
  const places = new Map(before.map(({ id }, place) => [id, place]));
  const staying = longestRise(after.flatMap(({ id }) => places.get(id) ?? []));
  const pairs: BlockPair[] = [];
  let passed = 0;
  const passUntil = (place: number) => {
    for (const block of before.slice(passed, place)) pairs.push({ before: block, isChanged: true });
    passed = place + 1;
  };
  for (const block of after) {
    const place = places.get(block.id);
    if (place === undefined || !staying.has(place)) {
      pairs.push({ after: block, isChanged: true });
      continue;
    }
    passUntil(place);
    const old = before[place];
    pairs.push({ before: old, after: block, isChanged: canonicalChange(old) !== canonicalChange(block) });
  }
  passUntil(before.length);
  return pairs;
}

interface Chain {
  last: number;
  length: number;
  earlier?: Chain;
}

/** As many of the numbers as possible that rise in the order given: the blocks that nobody moved. */
function longestRise(numbers: number[]): Set<number> {
  const longest = (chains: Chain[]) =>
    chains.reduce<Chain | undefined>(
      (best, chain) => (chain.length > (best?.length ?? 0) ? chain : best),
      undefined,
    );
  const chains: Chain[] = [];
  for (const last of numbers) {
    const earlier = longest(chains.filter((chain) => chain.last < last));
    chains.push({ last, length: (earlier?.length ?? 0) + 1, earlier });
  }
  const rise = new Set<number>();
  for (let chain = longest(chains); chain; chain = chain.earlier) rise.add(chain.last);
  return rise;
}
