import { diffArrays } from "diff";

/** Comparing takes the longer, the more differs. Beyond this, the whole list counts as written anew. */
const MAX_EDITS = 1000;

export interface Piece {
  text: string;
  /** By what it is known, also in another form. */
  key: string;
  /** The deeper, the closer it belongs to what stands above it, as a row does to its table. */
  depth?: number;
  /** What parts its lines, where each has a sense of its own. */
  lineEnd?: string;
}

/** What both have is there as `next` has it. */
const partsOf = <Each extends Piece>(old: Each[], next: Each[]) =>
  diffArrays(old, next, { comparator: (one, other) => one.key === other.key, maxEditLength: MAX_EDITS });

/** Of each piece, and between them. */
const placesOf = (pieces: Piece[]) => [-0.5, ...pieces.flatMap((_, place) => [place, place + 0.5])];

/** Each with all that stands deeper below it. */
const groupsOf = <Each extends Piece>(pieces: Each[]) =>
  pieces.reduce<Each[][]>((groups, piece) => {
    const group = groups.at(-1);
    if (group && (piece.depth ?? 0) > (group[0]?.depth ?? 0)) group.push(piece);
    else groups.push([piece]);
    return groups;
  }, []);

/** How many stand before the next version of a piece: before the first of those that have most of its words. */
function countBefore(piece: Piece, groups: Piece[][]): number {
  const wordsOf = ({ text }: Piece) => text.split(/\s+/);
  const words = new Set(wordsOf(piece));
  const kept = groups.map((group) => group.flatMap(wordsOf).filter((word) => words.has(word)).length);
  return kept.indexOf(Math.max(...kept));
}

/**
 * What is left of a list, in its next form, and what was written. Of that, each stands at the place of the piece that it
 * replaced, and what is more half a place behind the last one.
 */
function editsOf<Each extends Piece>(old: Each[], next: Each[]) {
  const parts = partsOf(old, next);
  const left = new Map<number, Each>();
  const written = new Map<number, Each[]>(parts ? [] : [[0, next]]);
  /** The next version of a piece, where each that is gone has got one. */
  const rewritten = new Map<number, Each>();
  let [place, replaced] = [0, 0];
  for (const { added, removed, value } of parts ?? []) {
    if (added) {
      const groups = groupsOf(value);
      const first = old[place - replaced];
      if (first && replaced > 0 && replaced < groups.length) {
        const before = countBefore(first, groups);
        written.set(place - replaced - 0.5, groups.splice(0, before).flat());
      }
      const isEach = groups.length >= replaced;
      for (const [n, group] of groups.splice(0, replaced).entries()) {
        written.set(place - replaced + n, group);
        const [version, ...below] = group;
        if (version && isEach && below.length === 0) rewritten.set(place - replaced + n, version);
      }
      written.set(place - 0.5, groups.flat());
    } else {
      if (!removed) for (const [n, piece] of value.entries()) left.set(place + n, piece);
      place += value.length;
    }
    replaced = removed ? value.length : 0;
  }
  return { left, written, rewritten };
}

/** Whether nothing was taken out or written anew. */
export function isOnlyAdded(old: Piece[], next: Piece[]): boolean {
  let found = 0;
  for (const { text } of next) if (text === old[found]?.text) found++;
  return found === old.length;
}

/** The list as if what both have written between the same two pieces had been in it before. */
function withShared<Each extends Piece>(old: Each[], own: Each[], newer: Each[]): Each[] {
  const [mine, theirs] = [editsOf(old, own), editsOf(old, newer)];
  const places = placesOf(old);
  function writtenIn({ left, written }: typeof mine) {
    let [part, above] = [0, -1];
    return places.flatMap((place) => {
      if (left.has(place)) above = place;
      if (mine.left.has(place) && theirs.left.has(place)) part++;
      return (written.get(place) ?? []).map((piece) => ({
        piece,
        above,
        text: "",
        key: `${part} ${piece.key}`,
      }));
    });
  }
  const writtenByOwn = writtenIn(mine);
  const shared = new Map<number, Each[]>();
  let seen = 0;
  for (const { added, removed, value } of partsOf(writtenByOwn, writtenIn(theirs)) ?? []) {
    for (const [n, { piece, above }] of added || removed ? [] : value.entries()) {
      const place = Math.max(above, writtenByOwn[seen + n]?.above ?? -1);
      shared.set(place, [...(shared.get(place) ?? []), piece]);
    }
    if (!added) seen += value.length;
  }
  return [...(shared.get(-1) ?? []), ...old.flatMap((piece, place) => [piece, ...(shared.get(place) ?? [])])];
}

/** What both have written at one place, the newer first, but each below what it belongs to. */
function woven<Each extends Piece>(newer: Each[], own: Each[]): Each[] {
  const rest = [...own];
  const before = (depth: number) => {
    const end = rest.findIndex((piece) => (piece.depth ?? 0) <= depth);
    return rest.splice(0, end < 0 ? rest.length : end);
  };
  return [...newer.flatMap((piece) => [...before(piece.depth ?? 0), piece]), ...rest];
}

/** A piece with the changes of both, unless they have changed the same line. */
function joinedLines({ text, lineEnd }: Piece, own: Piece, newer: Piece): string | undefined {
  if (!lineEnd || own.lineEnd !== lineEnd || newer.lineEnd !== lineEnd) return undefined;
  const linesOf = (whole: string) => whole.split(lineEnd).map((line) => ({ text: line, key: line }));
  const [before, mine, theirs] = [linesOf(text), linesOf(own.text), linesOf(newer.text)];
  const old = withShared(before, mine, theirs);
  const edits = [editsOf(old, mine), editsOf(old, theirs)];
  const isSame = old.some(
    (_, place) =>
      edits.every(({ left }) => !left.has(place)) && edits.some(({ written }) => written.get(place)?.length),
  );
  if (isSame) return undefined;
  return mergedPieces(before, mine, theirs)
    .map((line) => line.text)
    .join(lineEnd);
}

/**
 * A list that two have changed, with the changes of both. Of a piece that both have changed, both versions stand there, the
 * newer one first, or only the one in `own`.
 */
export function mergedPieces<Each extends Piece>(
  before: Each[],
  own: Each[],
  newer: Each[],
  isOwnEnough = false,
): Each[] {
  const old = withShared(before, own, newer);
  const [mine, theirs] = [editsOf(old, own), editsOf(old, newer)];
  return placesOf(old).flatMap((place) => {
    const [form, newerForm] = [mine.left.get(place), theirs.left.get(place)];
    const [written, others] = [mine.written.get(place) ?? [], theirs.written.get(place) ?? []];
    const [was, drafted, other] = [old[place], mine.rewritten.get(place), theirs.rewritten.get(place)];
    const text = was && drafted && other && joinedLines(was, drafted, other);
    if (other && text !== undefined) return [{ ...other, text }];
    const isReplaced = isOwnEnough && written.length > 0 && Number.isInteger(place);
    // Who takes one out may have changed the next one, which then stands at its place.
    const isOfAnother = (piece: Piece) =>
      countBefore(
        piece,
        [...old.slice(place, place + 1), ...old].map((each) => [each]),
      ) > 0;
    return [
      ...(form && newerForm ? [newerForm.text === old[place]?.text ? form : newerForm] : []),
      ...woven(isReplaced ? others.filter(isOfAnother) : others, written),
    ];
  });
}
