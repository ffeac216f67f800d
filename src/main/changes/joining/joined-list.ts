import { commonPlaces } from "../matching-parts";

/** One thing of a list, such as a line of a page or a row of a table. */
export interface Entry {
  /** By this it is the same one in each version of the list. */
  key: string;
  /** All that somebody could have changed in it. */
  version: string;
  /** What follows and is deeper belongs to it, as the lines of a day do to their heading. */
  depth: number;
  /** Whether it goes on with what it follows, as an item does with its list. */
  isItem?: boolean;
}

const isBelow = (entry: Entry, other: Entry) => entry.depth > other.depth;

/** Which of two that follow the same one stands first: an item, then a line, then the next heading. */
const isCloser = (entry: Entry, other: Entry) =>
  isBelow(entry, other) || (entry.depth === other.depth && entry.isItem === true && !other.isItem);

/** Where the next one stands that doesn't belong to the entry at this place. */
function endOfPart(list: Entry[], place: number): number {
  const end = list.findIndex((entry, at) => at > place && !isBelow(entry, list[place] ?? entry));
  return end < 0 ? list.length : end;
}

/** A list with what somebody has made of it. */
function versionOf(old: Map<string, Entry>, list: Entry[]) {
  const entries = new Map(list.map((entry) => [entry.key, entry]));
  const common = commonPlaces(Array.from(old.keys()), Array.from(entries.keys()));
  const staying = new Set(common.map(([, place]) => list[place]?.key));
  return {
    list,
    entries,
    isNew: ({ key }: Entry) => !old.has(key),
    isMoved: ({ key }: Entry) => entries.has(key) && !staying.has(key),
    isChanged: ({ key }: Entry) => entries.has(key) && entries.get(key)?.version !== old.get(key)?.version,
    /** Whether it stands where it does because of them. */
    isPlaced: ({ key }: Entry) =>
      entries.has(key) && (!staying.has(key) || entries.get(key)?.depth !== old.get(key)?.depth),
  };
}

type Version = ReturnType<typeof versionOf>;

/**
 * What was taken out in the other version, but has got something new that would else belong to nothing: the heading of a day
 * whose lines are gone, while somebody has added one.
 */
function neededBy({ list, isNew, isChanged }: Version, other: Version): Set<string> {
  const needed = new Set<string>();
  const isThere = (entry: Entry) => isNew(entry) || other.entries.has(entry.key) || needed.has(entry.key);
  for (const [place, entry] of list.entries()) {
    if (!isNew(entry) && (other.entries.has(entry.key) || !isChanged(entry))) continue;
    let last = entry;
    for (const above of list.slice(0, place).reverse()) {
      if (isThere(above)) break;
      if (!isBelow(last, above)) continue;
      needed.add(above.key);
      last = above;
    }
  }
  return needed;
}

/** Puts an entry behind what it follows in its own version, as far as that still belongs to the same one. */
function insert(joined: Entry[], entry: Entry, { list, entries }: Version, other: Version): void {
  const places = new Map(joined.map(({ key }, place) => [key, place]));
  const before = list.slice(0, list.indexOf(entry)).reverse();
  const owner = before.find((each) => places.has(each.key) && !isBelow(each, entry));
  const start = places.get(owner?.key ?? "") ?? -1;
  const end = owner ? endOfPart(joined, start) : joined.length;
  const last = before.map(({ key }) => places.get(key) ?? -1).find((place) => place >= start && place < end);
  let place = (last ?? -1) + 1;
  const isFirst = (each: Entry) =>
    other.isPlaced(each) ? isCloser(each, entry) : !entries.has(each.key) && isBelow(each, entry);
  for (let next = joined[place]; next && isFirst(next); next = joined[place])
    place = endOfPart(joined, place);
  joined.splice(place, 0, entry);
}

/** The keys of a list that two have changed: what `own` has changed in `old` is done once more in `newer`. */
export function joinedList(old: Entry[], own: Entry[], newer: Entry[]): string[] {
  const before = new Map(old.map((entry) => [entry.key, entry]));
  const [mine, theirs] = [versionOf(before, own), versionOf(before, newer)];
  const [neededByMe, neededByThem] = [neededBy(mine, theirs), neededBy(theirs, mine)];

  const joined = newer.filter(
    (entry) =>
      !theirs.isNew(entry) &&
      (mine.entries.has(entry.key) || theirs.isChanged(entry) || neededByThem.has(entry.key)) &&
      (!mine.isMoved(entry) || theirs.isMoved(entry)),
  );
  for (const entry of own) {
    if (mine.isNew(entry) || joined.some(({ key }) => key === entry.key)) continue;
    const isThere = theirs.entries.has(entry.key) || mine.isChanged(entry) || neededByMe.has(entry.key);
    if (isThere) insert(joined, entry, mine, theirs);
  }
  // The later ones stand closer to what they were written behind, and that is what is newer.
  const isShared = ({ key }: Entry) => mine.entries.has(key) && theirs.entries.has(key);
  for (const entry of newer) if (theirs.isNew(entry) && isShared(entry)) insert(joined, entry, theirs, mine);
  for (const entry of own) if (mine.isNew(entry) && !isShared(entry)) insert(joined, entry, mine, theirs);
  for (const entry of newer) if (theirs.isNew(entry) && !isShared(entry)) insert(joined, entry, theirs, mine);
  return joined.map(({ key }) => key);
}
