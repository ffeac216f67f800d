import { diffArrays } from "diff";

/** Comparing takes the longer, the more differs. Beyond this, the whole list counts as written anew. */
const MAX_EDITS = 1000;

/** By what a piece is known, also in another form. */
type KeyOf = (piece: string) => string;

/** What is left of a list, in its next form, and what was put in behind each piece that is; before all of them, at -1. */
function editsOf(old: string[], next: string[], keyOf: KeyOf) {
  const keyed = (pieces: string[]) => pieces.map((piece) => ({ piece, key: keyOf(piece) }));
  const parts = diffArrays(keyed(old), keyed(next), {
    comparator: (one, other) => one.key === other.key,
    maxEditLength: MAX_EDITS,
  });
  const left = new Map<number, string>();
  const added = new Map<number, string[]>();
  let [place, last] = [0, -1];
  for (const part of parts ?? [{ added: true, removed: false, value: keyed(next) }]) {
    for (const { piece } of part.value) {
      if (part.added) {
        added.set(last, [...(added.get(last) ?? []), piece]);
        continue;
      }
      if (!part.removed) {
        left.set(place, piece);
        last = place;
      }
      place++;
    }
  }
  return { left, added };
}

const itself: KeyOf = (piece) => piece;

/** Whether nothing was taken out or written anew. */
export const isOnlyAdded = (old: string[], next: string[]) =>
  editsOf(old, next, itself).left.size === old.length;

/**
 * A list that two have changed, with the changes of both. What both have written anew stands there twice, the newer
 * version first.
 */
export function mergedPieces(old: string[], own: string[], newer: string[], keyOf = itself): string[] {
  const [mine, theirs] = [editsOf(old, own, keyOf), editsOf(old, newer, keyOf)];
  return ["", ...old].flatMap((_, at) => {
    const place = at - 1;
    const [form, newerForm] = [mine.left.get(place), theirs.left.get(place)];
    const stays = form !== undefined && newerForm !== undefined;
    const [added, others] = [mine.added.get(place) ?? [], theirs.added.get(place) ?? []];
    const isSame = added.join("\n") === others.join("\n");
    return [...(stays ? [form === old[place] ? newerForm : form] : []), ...others, ...(isSame ? [] : added)];
  });
}
