import { matches, type Part, partOf } from "../matching-parts";
import type { Piece } from "./merged-pieces";

/** A day of a plan, with its heading and all that follows it. */
interface Section<Each> extends Part {
  pieces: Each[];
}

/** The highest headings of which there are several. */
function depthOfSections(pieces: Piece[]): number | undefined {
  const depths = pieces.flatMap(({ kind, depth }) => (kind === "heading" ? (depth ?? []) : [])).sort();
  return depths.find((depth, place) => depth === depths[place + 1]);
}

function sectionsOf<Each extends Piece>(pieces: Each[], depth: number): Section<Each>[] {
  const sections: Each[][] = [[]];
  for (const piece of pieces)
    if (piece.kind === "heading" && piece.depth === depth) sections.push([piece]);
    else sections.at(-1)?.push(piece);
  // It is known by its heading, or else by all of its words.
  return sections.map((section) => ({
    ...partOf(section.map(({ key, words = key }) => words).join(" ")),
    text: section[0]?.key ?? "",
    pieces: section,
  }));
}

/** What has no place stays behind what it followed. */
function sorted<Each>(sections: Section<Each>[], placeOf: (section: Section<Each>) => number | undefined) {
  let last = 0;
  const places = sections.map((section) => {
    last = placeOf(section) ?? last;
    return { section, place: last };
  });
  return places.sort((one, other) => one.place - other.place).flatMap(({ section }) => section.pieces);
}

/** Which sections a text has, what each of them was, and where the old ones stand in it. */
function versionOf<Each extends Piece>(before: Section<Each>[], next: Each[], depth: number) {
  const sections = sectionsOf(next, depth);
  const found = matches(before, sections);
  const places = new Map(sections.map((section, place) => [found.get(section), place]));
  const order = before.flatMap((section) => places.get(section) ?? []);
  return { sections, found, places, isMoved: order.some((place, n) => place < (order[n - 1] ?? 0)) };
}

/** Where one has moved sections, the other texts get them in that order, too, unless the other one has moved some as well. */
export function inOneOrder<Each extends Piece>(
  old: Each[],
  own: Each[],
  newer: Each[],
): [Each[], Each[], Each[]] {
  const depth = depthOfSections(old);
  if (depth === undefined) return [old, own, newer];
  const before = sectionsOf(old, depth);
  const [mine, theirs] = [versionOf(before, own, depth), versionOf(before, newer, depth)];
  if (!mine.isMoved && !theirs.isMoved) return [old, own, newer];
  const [moved, other] = theirs.isMoved ? [theirs, mine] : [mine, theirs];
  const next = sorted(other.sections, (section) => {
    const was = other.found.get(section);
    return was && moved.places.get(was);
  });
  const was = sorted(before, (section) => moved.places.get(section));
  if (moved === mine) return [was, own, next];
  return mine.isMoved && next.some((piece, place) => piece !== own[place])
    ? [old, own, newer]
    : [was, next, newer];
}
