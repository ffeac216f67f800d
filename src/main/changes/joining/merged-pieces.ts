import { commonPlaces, matches, type Part, partOf } from "../matching-parts";

export interface Piece {
  text: string;
  /** By what it is known, also in another form. */
  key: string;
  /** Where no words tell, one of the same kind takes its place. */
  kind?: string;
  /** The deeper, the closer it belongs to what stands above it, as a row does to its table. */
  depth?: number;
  /** Whether it stands in a plain list, which has each thing once. */
  isThing?: boolean;
}

/** What one has made of a piece, if it is still there, and what they have written behind it. */
interface Place<Each> {
  version?: Each;
  added: Each[];
}

/** By what they are known, with what they belong to: several days may have the same lines. */
function located(pieces: Piece[]): string[] {
  const above: Piece[] = [];
  return pieces.map((piece) => {
    while ((above.at(-1)?.depth ?? -1) >= (piece.depth ?? 0)) above.pop();
    const text = `${above.at(-1)?.key}\n${piece.key}`;
    above.push(piece);
    return text;
  });
}

/** A place for each old piece, and before them one for what stands above them all. */
function placesOf<Each extends Piece>(old: Each[], next: Each[]): Place<Each>[] {
  function partsOf(pieces: Each[]) {
    const texts = located(pieces);
    return pieces.map((piece, n) => ({ ...partOf(piece.key, piece.kind), text: texts[n] ?? "", piece }));
  }
  const [before, now] = [partsOf(old), partsOf(next)];
  const found = matches(before, now, "in order");
  const top: Place<Each> = { added: [] };
  const places = new Map(before.map((part): [Part | undefined, Place<Each>] => [part, { added: [] }]));
  let last = top;
  for (const part of now) {
    const place = places.get(found.get(part));
    if (place) last = place;
    if (place) place.version = part.piece;
    else last.added.push(part.piece);
  }
  return [top, ...places.values()];
}

/** What both have written in one place, the newer first, but each below what it belongs to. */
function woven<Each extends Piece>(newer: Each[], own: Each[]): Each[] {
  const end = newer.findIndex(({ key }, place) => key !== own[place]?.key);
  const shared = own.slice(0, end < 0 ? newer.length : end);
  const rest = own.slice(shared.length);
  const others = newer.slice(shared.length).flatMap((piece) => {
    const deeper = rest.findIndex(({ depth = 0 }) => depth <= (piece.depth ?? 0));
    return [...rest.splice(0, deeper < 0 ? rest.length : deeper), piece];
  });
  return [...shared, ...others, ...rest];
}

/** What to do with a piece that both have changed. */
type Join<Each> = (was: Each, own: Each, newer: Each) => Each[];

function versionsOf<Each extends Piece>(was: Each, join: Join<Each>, own?: Each, newer?: Each): Each[] {
  const isKept = ({ key }: Each) => key === was.key;
  if (!own || !newer) return [own ?? newer].flatMap((left) => (left && !isKept(left) ? left : []));
  // Who only writes it in another form leaves it to the other one.
  if (isKept(own)) return [newer.text === was.text ? own : newer];
  return isKept(newer) || own.key === newer.key ? [own] : join(was, own, newer);
}

/** What was taken out with all that stood below it, but has got something new there, stays for that. */
function withParents<Each extends Piece>(
  old: Each[],
  own: Place<Each>[],
  other: Place<Each>[],
): Place<Each>[] {
  const places = [...own];
  /** How deep the new stands for which there is nothing above yet. */
  let depth = 0;
  for (const [n, was] of Array.from(old.entries()).toReversed()) {
    const { version, added } = other[n + 1] ?? { added: [] };
    const isChanged = version && version.key !== was.key;
    depth = Math.max(depth, added[0]?.depth ?? 0, isChanged ? (was.depth ?? 0) : 0);
    if (own[n + 1]?.version) depth = 0;
    else if (version && was.kind !== "text" && (was.depth ?? 0) < depth) {
      places[n + 1] = { version: was, added: own[n + 1]?.added ?? [] };
      depth = was.depth ?? 0;
    }
  }
  return places;
}

/** What two have made of a few pieces, each place for itself. */
function joinedPlaces<Each extends Piece>(old: Each[], own: Each[], newer: Each[], join: Join<Each>): Each[] {
  const [drafted, changed] = [placesOf(old, own), placesOf(old, newer)];
  const [mine, theirs] = [withParents(old, drafted, changed), withParents(old, changed, drafted)];
  const merged: Each[] = [];
  let [written, others]: [Each[], Each[]] = [[], []];
  for (const [place, { version, added }] of mine.entries()) {
    const [was, other] = [old[place - 1], theirs[place]];
    const versions = was ? versionsOf(was, join, version, other?.version) : [];
    // What was written behind a piece that is gone stands with what was written before it.
    if (versions.length > 0) {
      merged.push(...woven(others, written), ...versions);
      [written, others] = [[], []];
    }
    written.push(...added);
    others.push(...(other?.added ?? []));
  }
  return [...merged, ...woven(others, written)];
}

/** What both have written into the same plain list stands there once. */
function withoutTwice<Each extends Piece>(pieces: Each[], own: Set<Each>, newer: Set<Each>): Each[] {
  const lists = pieces.reduce<Each[][]>((found, piece) => {
    const list = found.at(-1);
    const last = list?.at(-1);
    if (list && last?.isThing && piece.isThing && last.depth === piece.depth) list.push(piece);
    else found.push([piece]);
    return found;
  }, []);
  return lists.flatMap((list) => {
    const keys = new Set(list.flatMap((piece) => (newer.has(piece) ? piece.key : [])));
    return list.filter((piece) => !own.has(piece) || !keys.has(piece.key));
  });
}

/** A list that two have changed, with the changes of both, each in its place. */
export function mergedPieces<Each extends Piece>(
  old: Each[],
  own: Each[],
  newer: Each[],
  join: Join<Each>,
): Each[] {
  const keptIn = (next: Each[]) => new Map(commonPlaces(located(old), located(next)));
  const [mine, theirs] = [keptIn(own), keptIn(newer)];
  // What both still have divides the lists.
  const starts = [[0, 0, 0]];
  for (const [place, ownPlace] of mine) {
    const newerPlace = theirs.get(place);
    if (newerPlace !== undefined) starts.push([place, ownPlace, newerPlace]);
  }
  const merged = starts.flatMap((start, n) => {
    const [first = [], second = [], third = []] = [old, own, newer].map((pieces, list) =>
      pieces.slice(start[list], starts[n + 1]?.[list]),
    );
    return joinedPlaces(first, second, third, join);
  });
  const writtenIn = (next: Each[], kept: Map<number, number>) => {
    const places = new Set(kept.values());
    return new Set(next.filter((_, place) => !places.has(place)));
  };
  return withoutTwice(merged, writtenIn(own, mine), writtenIn(newer, theirs));
}
