import { earlierOf, type Section, sectionsOf, withoutCommonWords } from "./earlier-sections";
import type { Piece } from "./merged-pieces";

/** Texts with more of them are no plan, and it would take long to compare what stands below each. */
const MAX_HEADINGS = 1500;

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
function versionOf<Each extends Piece>(before: Section<Each>[], sections: Section<Each>[]) {
  const found = earlierOf(before, sections);
  for (const section of sections) {
    const [head] = section.pieces;
    const was = found.get(section)?.pieces[0];
    // A new section has lines of its own, whatever its heading says.
    if (head?.isTitle) head.name = was?.name ?? ` ${before.length + sections.indexOf(section)}`;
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
  const headings = [old, own, newer].flat().filter(({ isTitle }) => isTitle);
  if (headings.length > MAX_HEADINGS) return [old, own, newer];
  const all = sectionsOf(old);
  const [before = [], drafted = [], changed = []] = [all, sectionsOf(own), sectionsOf(newer)].map(
    (sections) => withoutCommonWords(all, sections),
  );
  // No words begin with a blank.
  for (const [place, { pieces }] of before.entries())
    if (place > 0 && pieces[0]) pieces[0].name = ` ${place}`;
  const [mine, theirs] = [versionOf(before, drafted), versionOf(before, changed)];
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
