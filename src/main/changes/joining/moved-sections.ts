import type { Piece } from "./merged-pieces";

/** The headings that part a text, such as the days of a plan: the highest of which there are several. */
function sectionHeads<Each extends Piece>(pieces: Each[]): Each[] {
  const headings = pieces.filter(({ kind }) => kind === "heading");
  const depths = headings.map(({ depth }) => depth).sort();
  const depth = depths.find((each, n) => each === depths[n + 1]);
  const heads = headings.filter((heading) => heading.depth === depth);
  // Of two with the same words, nobody knows which one was moved.
  return heads.filter(({ key }) => heads.filter((other) => other.key === key).length === 1);
}

/** The text with its sections in the order of another one. What only the first one has stays behind what it followed. */
function inOrderOf<Each extends Piece>(next: Each[], pieces: Each[]): Each[] {
  const heads = new Set(sectionHeads(pieces));
  const places = new Map(sectionHeads(next).map(({ key }, place) => [key, place]));
  const sections = [{ place: -1, pieces: [] as Each[] }];
  for (const piece of pieces) {
    const place = heads.has(piece) ? places.get(piece.key) : undefined;
    if (place === undefined) sections.at(-1)?.pieces.push(piece);
    else sections.push({ place, pieces: [piece] });
  }
  return sections.sort((one, other) => one.place - other.place).flatMap((section) => section.pieces);
}

/** Where one has moved sections, the other texts have them in that order, too. */
export function inOneOrder<Each extends Piece>(
  old: Each[],
  own: Each[],
  newer: Each[],
): [Each[], Each[], Each[]] {
  const isMoved = (next: Each[]) => inOrderOf(next, old).some((piece, place) => piece !== old[place]);
  if (isMoved(own) === isMoved(newer)) return [old, own, newer];
  if (isMoved(newer)) return [inOrderOf(newer, old), inOrderOf(newer, own), newer];
  return [inOrderOf(own, old), own, inOrderOf(own, newer)];
}
