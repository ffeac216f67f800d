import { likelyPairs, type Part, partOf } from "../matching-parts";
import type { Piece } from "./merged-pieces";

/** Texts with more of them are no plan, and it would take long to compare what stands below each. */
const MAX_HEADINGS = 1500;

/** A day of a plan, with its heading and all that follows it. */
interface Section<Each> extends Part {
  pieces: Each[];
}

/** How deep the headings are of which there are most, such as those of days. */
function depthOfSections(pieces: Piece[]): number | undefined {
  const counts = new Map<number, number>();
  for (const { kind, depth = 0 } of pieces)
    if (kind === "heading") counts.set(depth, (counts.get(depth) ?? 0) + 1);
  const most = Math.max(...counts.values());
  return most > 1 ? Array.from(counts.keys()).find((depth) => counts.get(depth) === most) : undefined;
}

function sectionsOf<Each extends Piece>(pieces: Each[], depth: number): Section<Each>[] {
  const sections: Each[][] = [[]];
  for (const piece of pieces)
    if (piece.kind === "heading" && (piece.depth ?? 0) <= depth) sections.push([piece]);
    else sections.at(-1)?.push(piece);
  return sections.map((section, place) => {
    const lines = place > 0 ? section.slice(1) : section;
    const text = place > 0 ? (section[0]?.key ?? "") : "";
    return { ...partOf(lines.map(({ key, words = key }) => words).join(" ")), text, pieces: section };
  });
}

/** Who adds a day may give the next ones other numbers, so what stands below a heading tells more than its words. */
function worthOfSection(section: Part, before: Part, shareOfMore: number): number {
  const sizes = [section.words.size, before.words.size];
  const share = (shareOfMore * Math.max(...sizes)) / Math.max(1, Math.min(...sizes));
  const isNamesake = section.text === before.text;
  // One that has its heading and its lines is worth more than two that only look like others.
  if (isNamesake && share > 0.99) return 2.1;
  // Most days have some of their lines in common.
  const worth = share ** 3 + (isNamesake ? 0.5 : 0);
  return worth < 0.5 ? 0 : worth;
}

/** A heading that was moved alone has left its lines behind. */
function isMovedTo<Each extends Piece>(section: Section<Each>, before: Section<Each>): boolean {
  const lines = new Set(section.pieces.slice(1).map(({ key }) => key));
  const hasLines = before.pieces.length < 2 || before.pieces.slice(1).some(({ key }) => lines.has(key));
  const shared = Array.from(section.words).filter((word) => before.words.has(word)).length;
  const isAlike = 2 * shared > Math.max(section.words.size, before.words.size);
  return isAlike || (hasLines && section.text === before.text);
}

/** What each section was: one in the same order, one that was moved, or else the next one behind the same. */
function earlierOf<Each extends Piece>(before: Section<Each>[], sections: Section<Each>[]) {
  const found = new Map(likelyPairs(before, sections, worthOfSection));
  const left = new Set(before);
  for (const was of found.values()) left.delete(was);
  function pair(section: Section<Each>, was?: Section<Each>): void {
    if (was && !found.has(section) && left.delete(was)) found.set(section, was);
  }
  for (const section of sections)
    pair(section, found.has(section) ? undefined : Array.from(left).find((was) => isMovedTo(section, was)));
  let last = -1;
  for (const section of sections) {
    pair(section, before[last + 1]);
    const was = found.get(section);
    if (was) last = before.indexOf(was);
  }
  return found;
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
  const found = earlierOf(before, sections);
  for (const section of sections) {
    const [head] = section.pieces;
    const was = found.get(section)?.pieces[0];
    // A new section has lines of its own, whatever its heading says.
    if (head?.kind === "heading") head.name = was?.name ?? ` ${before.length + sections.indexOf(section)}`;
  }
  const places = new Map(sections.map((section, place) => [found.get(section), place]));
  const order = before.flatMap((section) => places.get(section) ?? []);
  return { sections, found, places, isMoved: order.some((place, n) => place < (order[n - 1] ?? 0)) };
}

/**
 * Tells by their headings which sections of three texts are the same. Where one has moved some, the other texts get them in
 * that order, too, unless the other one has moved some as well.
 */
export function withSections<Each extends Piece>(
  old: Each[],
  own: Each[],
  newer: Each[],
): [Each[], Each[], Each[]] {
  const depth = depthOfSections(old);
  const headings = [old, own, newer].flat().filter(({ kind }) => kind === "heading");
  if (depth === undefined || headings.length > MAX_HEADINGS) return [old, own, newer];
  const before = sectionsOf(old, depth);
  // No words begin with a blank.
  for (const [place, { pieces }] of before.entries())
    if (place > 0 && pieces[0]) pieces[0].name = ` ${place}`;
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
