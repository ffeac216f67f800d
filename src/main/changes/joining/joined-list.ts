import { commonPlaces } from "@shared/util/common-places";
import type { Entry } from "../blocks/entry";

const isBelow = (entry: Entry, other: Entry) => entry.depth > other.depth;

/** Where the next one stands that doesn't belong to the entry at this place. */
function endOfPart(list: Entry[], place: number): number {
  const end = list.findIndex((entry, at) => at > place && !isBelow(entry, list[place] ?? entry));
  return end < 0 ? list.length : end;
}

/** The key of what the entry at this place belongs to. */
function ownerOf(list: Entry[], place: number): string | undefined {
  return list.slice(0, place).findLast((each) => isBelow(list[place] ?? each, each))?.key;
}

/** Where the lists are that the items of all make up. */
function listsIn(entries: Entry[]) {
  /** What the list of each item stands below: the line above, or the item that it is indented below. */
  const titles = new Map<string, string | undefined>();
  /** An item of the list that each line was written below, or goes on with. */
  const itemsAbove = new Map<string, Entry>();
  let open: Entry[] = [];
  for (const entry of entries) {
    const item = open.find((each) => each.isItem && !isBelow(entry, each));
    if (item) itemsAbove.set(entry.key, item);
    open = open.filter(
      (each) => isBelow(entry, each) || (entry.isItem && !each.isItem && !isBelow(each, entry)),
    );
    if (entry.isItem) titles.set(entry.key, open.at(-1)?.key);
    open.push(entry);
  }
  return { titles, itemsAbove };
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
    ...listsIn(list),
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
 * The last place of the list that an entry was written below, or as its new last item: the other one may have sorted the list,
 * divided it into groups, or moved some of it away. What stands within a list goes along with the item above it.
 */
function endOfList(entry: Entry, joined: Entry[], version: Version, other: Version): number {
  const { list, titles, itemsAbove, isNew } = version;
  const above = itemsAbove.get(entry.key);
  const own = list.findIndex(({ key }) => key === entry.key);
  const isWithin = list.slice(own + 1).find(({ key }) => !isNew(key))?.isItem;
  if (!above || isWithin || (entry.isItem && !isNew(entry.key))) return -1;
  const title = titles.get(above.key);
  const items = joined.filter(({ key }) => titles.has(key) && titles.get(key) === title);
  // What was taken from among the others to "Done" is another list now. A title between items in their order has taken none.
  const areTaken = items.some(({ key }) => other.isMoved(key));
  const isTaken = (key: string) => areTaken && other.titles.has(key) && other.titles.get(key) !== title;
  const staying = items.filter(({ key }) => other.entries.has(key) && !isTaken(key));
  // Where all have other titles now, an item goes on with the one that it was written behind.
  const isWithAbove = ({ key }: Entry) => other.titles.get(key) === other.titles.get(above.key);
  const last = staying.at(-1) ?? items.findLast(entry.isItem ? isWithAbove : () => true);
  if (!last) return -1;
  const place = joined.indexOf(last);
  // A new item goes behind those of the same person, and any other line behind all.
  const goesOn = (each: Entry) => each.isItem && !isBelow(above, each) && (!entry.isItem || isNew(each.key));
  const end = joined.findIndex((each, at) => at > place && !isBelow(each, above) && !goesOn(each));
  return (end < 0 ? joined.length : end) - 1;
}

/**
 * The place of an entry behind what it follows in its own version, as far as that still belongs to the same one: a new day
 * stands behind the lines of the one before it, also those that the other one has added.
 */
function placeOf(entry: Entry, joined: Entry[], version: Version, other: Version): number {
  const { list, isMoved, isDeeper } = version;
  const places = new Map(joined.map(({ key }, place) => [key, place]));
  const own = list.findIndex(({ key }) => key === entry.key);
  const before = list
    .slice(0, own)
    .flatMap(({ key }) => places.get(key) ?? [])
    .reverse();
  // What is new goes along with what it was written behind, but a line that was moved stays with its day.
  const isThere = (place: number) => {
    const at = list.findIndex(({ key }) => key === joined[place]?.key);
    return version.isNew(entry.key) || ownerOf(list, at) === ownerOf(joined, place);
  };
  // What was written below all others stays there, also if the other one has sorted them. But an item goes on with its list.
  const isLast =
    !entry.isItem &&
    list.slice(own).every(({ key }) => version.isNew(key)) &&
    !joined.some((each) => isBelow(entry, each));
  const owner = (isLast ? before.toSorted((one, next) => next - one) : before).find(
    (place) => !isBelow(joined[place] ?? entry, entry) && isThere(place),
  );
  const end = owner === undefined ? joined.length : endOfPart(joined, owner);
  const lastItem = endOfList(entry, joined, version, other);
  const last = lastItem < 0 ? (before.find((place) => place >= (owner ?? 0) && place < end) ?? -1) : lastItem;

  // Somebody may have written "For the dough:" above a list, and its new first item stands below that.
  const follower = list.slice(own + 1).find(({ key, isItem }) => !isItem || places.has(key));
  const next = (follower?.isItem && places.get(follower.key)) || -1;
  const isFirst = entry.isItem && !joined[last]?.isItem;
  const isLeftOver = isFirst && list[own - 1]?.isItem;
  if (isFirst && joined[next]?.depth === entry.depth && next > last && next <= end)
    return joined.findLastIndex((each, place) => place < next && (place <= last || !each.isItem)) + 1;

  const isTheirs = ({ key }: Entry) =>
    (other.isMoved(key) || other.isDeeper(key)) && !isMoved(key) && !isDeeper(key);
  function isBefore(each: Entry, place: number): boolean {
    // A table can have come for all the other tasks.
    if (isLeftOver && other.isNew(each.key) && !isBelow(entry, each)) return true;
    // At the top, a title of all comes first, such as "Packing".
    if (last < 0) return isTheirs(each) && isBelow(entry, each) && endOfPart(joined, place) === joined.length;
    if (isBelow(each, entry)) return isTheirs(each) || list.findIndex(({ key }) => key === each.key) < own;
    // An item goes on with its list, above a line that somebody has written below that.
    const goesOn = joined[last]?.isItem && each.isItem && !entry.isItem && each.depth === entry.depth;
    return goesOn === true && isTheirs(each);
  }
  let place = last + 1;
  for (let each = joined[place]; each && isBefore(each, place); each = joined[place])
    place = last < 0 ? place + 1 : endOfPart(joined, place);
  return place;
}

/**
 * The keys of a list that two have changed: what `own` has changed in `old` is done once more in `newer`. Of "Socks, Hats, Maps",
 * one has made "Maps, Socks, Hats" and the other "Socks, Ties, Maps". That gives "Maps, Socks, Ties".
 */
export function joinedList(old: Entry[], own: Entry[], newer: Entry[]): string[] {
  const before = new Map(old.map((entry) => [entry.key, entry]));
  const [mine, theirs] = [versionOf(before, own), versionOf(before, newer)];
  const needed = new Set([...neededBy(mine, theirs), ...neededBy(theirs, mine)]);
  const isOld = ({ key }: Entry) => before.has(key);
  const isNew = (entry: Entry) => !isOld(entry);
  const isShared = ({ key }: Entry) => mine.entries.has(key) && theirs.entries.has(key);
  /** What one has taken out is gone, unless the other one has changed it, or has written something that needs it. */
  const isStaying = (entry: Entry) =>
    isShared(entry) || mine.isChanged(entry.key) || theirs.isChanged(entry.key) || needed.has(entry.key);
  /** As deep as the one who has changed that has left it. */
  function joinedEntry(entry: Entry): Entry {
    const drafted = mine.entries.get(entry.key);
    const isDrafted = drafted && mine.isDeeper(entry.key) && !theirs.isDeeper(entry.key);
    return isDrafted ? { ...entry, depth: drafted.depth } : entry;
  }

  const staying = newer.filter((entry) => isOld(entry) && isStaying(entry));
  const joined = staying.filter(({ key }) => !mine.isMoved(key) && !theirs.isMoved(key)).map(joinedEntry);
  function insert(entries: Entry[], version: Version, other: Version): void {
    const known = new Set(joined.map(({ key }) => key));
    for (const entry of entries.filter(({ key }) => !known.has(key)).map(joinedEntry))
      joined.splice(placeOf(entry, joined, version, other), 0, entry);
  }
  // Else, what was moved below the title of a new group would go to the line above that.
  const groupsIn = ({ list, isMoved }: Version) =>
    list.filter((entry, place) => {
      if (isOld(entry) || isShared(entry)) return false;
      const part = list.slice(place + 1, endOfPart(list, place));
      return part.some((each) => isOld(each) && isMoved(each.key));
    });
  insert(groupsIn(mine), mine, theirs);
  insert(groupsIn(theirs), theirs, mine);
  const moved = own.filter((entry) => isOld(entry) && isStaying(entry) && !theirs.isMoved(entry.key));
  insert(moved, mine, theirs);
  insert(staying, theirs, mine);
  // Of two that were written behind the same one, the last to come stands first, and that is the newer.
  const writtenByBoth = newer.filter((entry) => isNew(entry) && isShared(entry));
  insert(writtenByBoth, theirs, mine);
  insert(own.filter(isNew), mine, theirs);
  insert(newer.filter(isNew), theirs, mine);
  return joined.map(({ key }) => key);
}
