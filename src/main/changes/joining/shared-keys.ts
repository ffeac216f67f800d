import type { Entry } from "../blocks/entry";

/**
 * What both have written in one place is one: tells which entries of `own` are the same as one of `newer`. A thing can stand
 * anywhere in its list.
 */
export function sharedKeys<Each extends Entry>(
  old: Each[],
  own: Each[],
  newer: Each[],
  textOf: (entry: Each) => string,
  isThing: (entry: Each) => boolean = () => false,
): Map<string, string> {
  const before = new Set(old.map(({ key }) => key));
  const shared = new Map<string, string>();

  /** What it says, and what it was written behind: one that was there, what it belongs to, or all of its list. */
  function nameOf(list: Each[], place: number): string {
    const entry = list[place] as Each;
    const above = list.slice(0, place).findLast((each) => {
      if (each.depth < entry.depth) return true;
      return before.has(each.key) && !(isThing(entry) && isThing(each));
    });
    return JSON.stringify([above && (shared.get(above.key) ?? above.key), textOf(entry)]);
  }

  const written = new Map<string, string>();
  for (const [place, { key }] of newer.entries())
    if (!before.has(key)) written.set(nameOf(newer, place), key);
  for (const [place, { key }] of own.entries()) {
    const same = before.has(key) ? undefined : written.get(nameOf(own, place));
    if (!same || Array.from(shared.values()).includes(same)) continue;
    shared.set(key, same);
  }
  return shared;
}
