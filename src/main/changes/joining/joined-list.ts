import { commonPlaces } from "../matching/common-places";
import type { Entry } from "../matching/entry";

const isBelow = (entry: Entry, other: Entry) => entry.depth > other.depth;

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
  const isOther = (key: string, what: "version" | "depth") =>
    entries.has(key) && entries.get(key)?.[what] !== old.get(key)?.[what];
  return {
    list,
    entries,
    isNew: (key: string) => entries.has(key) && !old.has(key),
    isMoved: (key: string) => entries.has(key) && !staying.has(key),
    isChanged: (key: string) => isOther(key, "version"),
    isDeeper: (key: string) => isOther(key, "depth"),
  };
}

type Version = ReturnType<typeof versionOf>;

/**
 * What was taken out in the other version, but has got something new that would else belong to nothing: the heading of a day
 * whose lines are gone, while somebody has added one.
 */
function neededBy({ list, isNew, isChanged }: Version, other: Version): Set<string> {
  const needed = new Set<string>();
  const isThere = ({ key }: Entry) => isNew(key) || other.entries.has(key) || needed.has(key);
  for (const [place, entry] of list.entries()) {
    if (!isNew(entry.key) && (other.entries.has(entry.key) || !isChanged(entry.key))) continue;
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

/**
 * The place of an entry behind what it follows in its own version, as far as that still belongs to the same one. The first item
 * of a list stands before the next one: somebody may have written "For the dough:" above the list.
 */
function placeOf(entry: Entry, joined: Entry[], version: Version, other: Version): number {
  const { list, entries, isMoved, isDeeper } = version;
  const places = new Map(joined.map(({ key }, place) => [key, place]));
  const own = list.findIndex(({ key }) => key === entry.key);
  const before = list
    .slice(0, own)
    .flatMap(({ key }) => places.get(key) ?? [])
    .reverse();
  const owner = before.find((place) => !isBelow(joined[place] ?? entry, entry)) ?? 0;
  const end = joined[owner] && !isBelow(joined[owner], entry) ? endOfPart(joined, owner) : joined.length;
  const last = before.find((place) => place >= owner && place < end) ?? -1;
  const follower = list.slice(own + 1).find(({ key, isItem }) => !isItem || places.has(key));
  const next = (follower?.isItem && places.get(follower.key)) || -1;
  const isFirstItem = entry.isItem && !joined[last]?.isItem && joined[next]?.depth === entry.depth;
  if (isFirstItem && next > last && next <= end) return next;

  const isTheirs = ({ key }: Entry) =>
    (other.isMoved(key) || other.isDeeper(key)) && !isMoved(key) && !isDeeper(key);
  const isFirst = (each: Entry, place: number) => {
    // At the top, a title of all comes first, such as "Packing".
    if (last < 0) return isTheirs(each) && isBelow(entry, each) && endOfPart(joined, place) === joined.length;
    // An item goes on with its list, above a line that somebody has written below that.
    const goesOn = joined[last]?.isItem && each.isItem && !entry.isItem && each.depth === entry.depth;
    return isTheirs(each) ? isBelow(each, entry) || goesOn : !entries.has(each.key) && isBelow(each, entry);
  };
  let place = last + 1;
  for (let each = joined[place]; each && isFirst(each, place); each = joined[place])
    place = last < 0 ? place + 1 : endOfPart(joined, place);
  return place;
}

/** The keys of a list that two have changed: what `own` has changed in `old` is done once more in `newer`. */
export function joinedList(old: Entry[], own: Entry[], newer: Entry[]): string[] {
  const before = new Map(old.map((entry) => [entry.key, entry]));
  const [mine, theirs] = [versionOf(before, own), versionOf(before, newer)];
  const needed = new Set([...neededBy(mine, theirs), ...neededBy(theirs, mine)]);
  const isShared = ({ key }: Entry) => mine.entries.has(key) && theirs.entries.has(key);
  const isStaying = (entry: Entry) =>
    isShared(entry) || mine.isChanged(entry.key) || theirs.isChanged(entry.key) || needed.has(entry.key);
  /** As deep as the one who has changed that has left it. */
  function joinedEntry(entry: Entry): Entry {
    const drafted = mine.entries.get(entry.key);
    const isDrafted = drafted && mine.isDeeper(entry.key) && !theirs.isDeeper(entry.key);
    return isDrafted ? { ...entry, depth: drafted.depth } : entry;
  }

  // What there was stands in the user's order, but for what Sefa has moved.
  const isOld = ({ key }: Entry) => before.has(key);
  const joined = newer
    .filter((entry) => isOld(entry) && isStaying(entry))
    .filter(({ key }) => !mine.isMoved(key) || theirs.isMoved(key))
    .map(joinedEntry);
  function insert(entries: Entry[], version: Version, other: Version): void {
    const known = new Set(joined.map(({ key }) => key));
    for (const entry of entries.filter(({ key }) => !known.has(key)).map(joinedEntry))
      joined.splice(placeOf(entry, joined, version, other), 0, entry);
  }
  insert(
    own.filter((entry) => isOld(entry) && isStaying(entry)),
    mine,
    theirs,
  );
  // Of what is new, the last to come stands closest to what it was written behind, and that is what the user has written.
  const isNew = (entry: Entry) => !isOld(entry);
  insert(
    newer.filter((entry) => isNew(entry) && isShared(entry)),
    theirs,
    mine,
  );
  insert(own.filter(isNew), mine, theirs);
  insert(newer.filter(isNew), theirs, mine);
  return joined.map(({ key }) => key);
}
