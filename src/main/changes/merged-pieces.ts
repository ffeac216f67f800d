import { diffArrays } from "diff";

/** Comparing takes the longer, the more differs. Beyond this, the whole list counts as written anew. */
const MAX_EDITS = 1000;

/** By what a piece is known, also in another form. */
type KeyOf = (piece: string) => string;

/**
 * What is left of a list, in its next form, and what was written. That stands at the place of the first piece that it
 * replaced, or half a place behind the one that it follows.
 */
function editsOf(old: string[], next: string[], keyOf: KeyOf) {
  const keyed = (pieces: string[]) => pieces.map((piece) => ({ piece, key: keyOf(piece) }));
  const parts = diffArrays(keyed(old), keyed(next), {
    comparator: (one, other) => one.key === other.key,
    maxEditLength: MAX_EDITS,
  });
  const left = new Map<number, string>();
  const written = new Map<number, string[]>(parts ? [] : [[0, next]]);
  let [place, replaced] = [0, 0];
  for (const { added, removed, value } of parts ?? []) {
    const pieces = value.map(({ piece }) => piece);
    if (added) written.set(place - (replaced || 0.5), pieces);
    else {
      if (!removed) for (const [n, piece] of pieces.entries()) left.set(place + n, piece);
      place += pieces.length;
    }
    replaced = removed ? pieces.length : 0;
  }
  return { left, written };
}

/** Whether nothing was taken out or written anew. */
export function isOnlyAdded(old: string[], next: string[]): boolean {
  let found = 0;
  for (const piece of next) if (piece === old[found]) found++;
  return found === old.length;
}

/** Parts what goes on with the list or table above from what follows that. */
function atBlock(pieces: string[]): [string[], string[]] {
  const start = pieces.findIndex((piece) => piece.startsWith("\n\n"));
  return start < 0 ? [pieces, []] : [pieces.slice(0, start), pieces.slice(start)];
}

/**
 * A list that two have changed, with the changes of both. What both have written anew stands there twice, the newer
 * version first.
 */
export function mergedPieces(
  old: string[],
  own: string[],
  newer: string[],
  keyOf: KeyOf = (piece) => piece,
): string[] {
  const [mine, theirs] = [editsOf(old, own, keyOf), editsOf(old, newer, keyOf)];
  return [-0.5, ...old.flatMap((_, place) => [place, place + 0.5])].flatMap((place) => {
    const [form, newerForm] = [mine.left.get(place), theirs.left.get(place)];
    const stays = form !== undefined && newerForm !== undefined;
    const [written, others] = [mine.written.get(place) ?? [], theirs.written.get(place) ?? []];
    const isSame = written.map(keyOf).join("\n") === others.map(keyOf).join("\n");
    const both = [others, isSame ? [] : written].map(atBlock);
    return [
      ...(stays ? [newerForm === old[place] ? form : newerForm] : []),
      ...both.flatMap(([goingOn]) => goingOn),
      ...both.flatMap(([, rest]) => rest),
    ];
  });
}
