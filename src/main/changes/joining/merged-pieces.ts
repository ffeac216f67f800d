import { commonPlaces, matches, type Part, partOf } from "../matching-parts";

/** Headings are as deep as their level, and all else lies below them. */
export const BELOW_HEADINGS = 7;

export interface Piece {
  text: string;
  /** By what it is known, also in another form. */
  key: string;
  /** Whether a section of a text begins with it: a heading, or a line that stands for one. */
  isTitle?: boolean;
  /** Which section that is, whatever the title says. */
  name?: string;
  /** What its versions have in common, if not the words of the key. */
  words?: string;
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

interface PiecePart<Each> extends Part {
  piece: Each;
}

/** As they are compared: with what they belong to, since several days may have the same lines. */
function partsOf<Each extends Piece>(pieces: Each[]): PiecePart<Each>[] {
  const above: Each[] = [];
  return pieces.map((piece) => {
    while ((above.at(-1)?.depth ?? -1) >= (piece.depth ?? 0)) above.pop();
    const parent = above.at(-1);
    const text = `${parent?.name ?? parent?.key}\n${piece.name ?? piece.key}`;
    above.push(piece);
    return { ...partOf(piece.words ?? piece.key, piece.kind), text, piece };
  });
}

/** A place for each old piece, and before them one for what stands above them all. */
function placesOf<Each>(old: PiecePart<Each>[], next: PiecePart<Each>[]): Place<Each>[] {
  const found = matches(old, next, "in order");
  const top: Place<Each> = { added: [] };
  const places = new Map(old.map((part): [Part | undefined, Place<Each>] => [part, { added: [] }]));
  let last = top;
  for (const part of next) {
    const place = places.get(found.get(part));
    if (place) {
      place.version = part.piece;
      last = place;
    } else last.added.push(part.piece);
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

function versionsOf<Each extends Piece>(was: Each, own: Each, newer: Each, join: Join<Each>): Each[] {
  // Who only writes it in another form leaves it to the other one.
  if (own.key === was.key) return [newer.text === was.text ? own : newer];
  return [was.key, own.key].includes(newer.key) ? [own] : join(was, own, newer);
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
    else if (version && (was.isTitle || was.kind !== "text") && (was.depth ?? 0) < depth) {
      places[n + 1] = { version: was, added: own[n + 1]?.added ?? [] };
      depth = was.depth ?? 0;
    }
  }
  return places;
}

/** What two have made of a few pieces, each place for itself. */
function joinedPlaces<Each extends Piece>(
  old: Each[],
  mine: Place<Each>[],
  theirs: Place<Each>[],
  join: Join<Each>,
): Each[] {
  const [drafted, changed] = [withParents(old, mine, theirs), withParents(old, theirs, mine)];
  const merged: Each[] = [];
  let [written, others]: [Each[], Each[]] = [[], []];
  for (const [place, { version, added }] of drafted.entries()) {
    const [was, other] = [old[place - 1], changed[place]];
    if (was && version && other?.version) {
      merged.push(...woven(others, written), ...versionsOf(was, version, other.version, join));
      [written, others] = [[], []];
    } else {
      // What the other one has taken out is still there if it was changed, as if it were new.
      if (version && version.key !== was?.key) written.push(version);
      if (other?.version && other.version.key !== was?.key) others.push(other.version);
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
  const lists = [partsOf(old), partsOf(own), partsOf(newer)] as const;
  const textsOf = (parts: Part[]) => parts.map(({ text }) => text);
  const keptIn = (next: Part[]) => new Map(commonPlaces(textsOf(lists[0]), textsOf(next)));
  const theirPlaces = keptIn(lists[2]);
  // What both still have divides the lists.
  const starts = [[0, 0, 0]];
  for (const [place, ownPlace] of keptIn(lists[1])) {
    const newerPlace = theirPlaces.get(place);
    if (newerPlace !== undefined) starts.push([place, ownPlace, newerPlace]);
  }
  const stretches = starts.map((start, n) => {
    const [was = [], drafted = [], changed = []] = lists.map((parts, list) =>
      parts.slice(start[list], starts[n + 1]?.[list]),
    );
    return {
      was: was.map(({ piece }) => piece),
      mine: placesOf(was, drafted),
      theirs: placesOf(was, changed),
    };
  });
  const addedTo = (places: Place<Each>[][]) => new Set(places.flat().flatMap(({ added }) => added));
  return withoutTwice(
    stretches.flatMap(({ was, mine, theirs }) => joinedPlaces(was, mine, theirs, join)),
    addedTo(stretches.map(({ mine }) => mine)),
    addedTo(stretches.map(({ theirs }) => theirs)),
  );
}
