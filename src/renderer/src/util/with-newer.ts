import { joinedLine } from "@shared/matching/joined-line";
import { wordsIn } from "@shared/matching/words-in";
import { canonicalChange } from "@shared/util/canonical";
import { isObject } from "@shared/util/guards";
import { isVersionOf, lineRows } from "./line-rows";

// Somebody else may change what the user is editing. Nothing of either may be lost: only what the user did themselves
// counts as their change.

const ID_KEYS = ["key", "id"];

interface Options {
  /** The fields that the form draws with several lines, of which each may be somebody else's. */
  longTexts?: readonly string[];
  /** A row is known by the first of these that it has. */
  idKeys?: readonly string[];
}

interface Row {
  id: string;
  value: unknown;
}

/** What is missing isn't the same as null, which may stand for something that was taken out. */
const isSame = (one: unknown, other: unknown) =>
  one === other ||
  (one !== undefined && other !== undefined && canonicalChange(one) === canonicalChange(other));

const withoutBlanks = (value: unknown) => value && canonicalChange(value).replace(/\s+/g, "");

/** Whoever has only touched blanks has said nothing against another change. */
const isSameButBlanks = (one: unknown, other: unknown) => withoutBlanks(one) === withoutBlanks(other);

const byId = (rows: Row[]) => new Map(rows.map((row) => [row.id, row]));

const isEmptyLine = ({ value }: Row) => isObject(value) && value.line === "";

/**
 * Puts what only `others` have after the row that it follows there. A new paragraph comes behind the lines that were added to the
 * one before it: they may be about somebody.
 */
function woven(rows: Row[], others: Row[]): Row[] {
  const isIn = (list: Row[], row: Row) => list.some(({ id }) => id === row.id);
  return others.reduce((all, row, at) => {
    if (isIn(all, row)) return all;
    const place = all.findIndex(({ id }) => id === others[at - 1]?.id) + 1;
    const added = all.slice(place).findIndex((next) => isEmptyLine(next) || isIn(others, next));
    const end = added < 0 ? all.length : place + added;
    return all.toSpliced(isEmptyLine(row) ? end : place, 0, row);
  }, rows);
}

/**
 * A form's values after somebody else's change. `edited` is what the user made of what they `opened`, and `newer` is what
 * has become of that elsewhere: what the user has not touched takes the newer value, and what they changed stays. Objects
 * are compared field by field, and lists row by row, by their ids or else by their places; texts by themselves, and
 * long ones line by line. A row that is gone elsewhere stays if the user has written into it.
 */
export function withNewer<Value>(
  opened: Value,
  edited: Value,
  newer: Value,
  { longTexts = [], idKeys = ID_KEYS }: Options = {},
): Value {
  /** Two rows that were added in the same place are not the same row. */
  function rowsOf(values: unknown[], old: unknown[], side: string): Row[] {
    const counts = new Map<unknown, number>();
    return values.map((value, place) => {
      if (!isObject(value)) {
        const count = counts.get(value) ?? 0;
        counts.set(value, count + 1);
        return { id: `${count} ${value}`, value };
      }
      const key = idKeys.find((key) => value[key]);
      return { id: key ? `${value[key]}` : `${place < old.length ? "" : side}${place}`, value };
    });
  }

  function mergedRows(old: unknown[], own: unknown[], now: unknown[]): unknown[] {
    const [before, edits, current] = [rowsOf(old, old, ""), rowsOf(own, old, "own"), rowsOf(now, old, "new")];
    const [known, latest] = [byId(before), byId(current)];
    const kept = edits.flatMap((row) => {
      const original = known.get(row.id);
      const other = latest.get(row.id);
      if (other) return { ...row, value: merged(original?.value, row.value, other.value) };
      return original && isSameButBlanks(original.value, row.value) ? [] : row;
    });
    const standing = byId(kept);
    const theirs = current
      .filter(({ id }) => standing.has(id) || !known.has(id))
      .map((row) => standing.get(row.id) ?? row);
    const orderOf = (rows: Row[]) =>
      rows.flatMap(({ id }) => (known.has(id) && standing.has(id) ? id : [])).join();
    const isReordered = orderOf(edits) !== orderOf(before);
    return (isReordered ? woven(kept, theirs) : woven(theirs, kept)).map(({ value }) => value);
  }

  function merged(old: unknown, own: unknown, now: unknown, name = ""): unknown {
    if (isSame(own, old)) return now;
    if (isSame(now, old)) return own;
    if (longTexts.includes(name) && typeof own === "string" && typeof now === "string")
      return withNewerLines(typeof old === "string" ? old : "", own, now);
    if (typeof own === "string" && isSameButBlanks(own, old)) return now;
    if (Array.isArray(own) && Array.isArray(now)) return mergedRows(Array.isArray(old) ? old : [], own, now);
    if (!isObject(own) || !isObject(now)) return own;
    const before = isObject(old) ? old : {};
    const fields = Object.keys({ ...now, ...own }).map((key) => [
      key,
      merged(before[key], own[key], now[key], key),
    ]);
    return Object.fromEntries(fields.filter(([, value]) => value !== undefined));
  }

  return merged(opened, edited, newer) as Value;
}

/**
 * A text of several lines after somebody else's change. Where both have corrected the same words of a line, the user's stands;
 * where both have put something else in its place, both do. What the user has emptied stays empty.
 */
export function withNewerLines(opened: string, edited: string, newer: string): string {
  if (opened.trim() && !edited.trim()) return edited;
  const [before = [], own = [], now = []] = [opened, edited, newer].map((text) => lineRows(opened, text));
  const lineIn = (rows: typeof now, id: string) => rows.find((row) => row.id === id)?.line;
  // A line that the user has taken out comes back if somebody else has written into it.
  const latest = now.map((row) => {
    const was = lineIn(before, row.id);
    const isRewritten = was !== undefined && !isSameButBlanks(was, row.line);
    return isRewritten && lineIn(own, row.id) === undefined ? { ...row, id: `new ${row.id}` } : row;
  });
  const lines = withNewer(before, own, latest).flatMap(({ id, line }) => {
    const [was, theirs] = [before, latest].map((rows) => lineIn(rows, id));
    if (was === undefined || !theirs || [was, line].includes(theirs) || line === was) return line;
    const joined = joinedLine([was, theirs, line]);
    if (joined !== undefined) return joined;
    const [words, own, others] = [was, line, theirs].map(wordsIn) as [string[], string[], string[]];
    // More words than there were may be an allergy, and so may another word than the user has corrected.
    const isSameWord = words.every((word) => others.includes(word) || !own.includes(word));
    const isOnlyCorrected = others.length <= words.length && isSameWord;
    return isOnlyCorrected && [line, theirs].every((version) => isVersionOf(version, was))
      ? line
      : [line, theirs];
  });
  return lines.join("\n");
}
