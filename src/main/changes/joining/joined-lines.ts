import type { Entry } from "../matching/entry";
import { matches } from "../matching/matches";
import type { Part } from "../matching/parts";
import { sharedKeys } from "../matching/shared-keys";
import { joinedList } from "./joined-list";

/** A line of a text, or a row or column of a table. */
export interface Line extends Entry {
  part: Part;
}

/** They have no ids. The same ones have the same words, or most of them, or stand between the same others. */
export function linesOf<Each extends Part>(parts: Each[], name: string, old: Line[] = []) {
  const before = matches(
    old.map(({ part }) => part),
    parts,
  );
  return parts.map((part, place) => {
    const was = old.find((line) => line.part === before.get(part));
    return { key: was?.key ?? `${name} ${place}`, version: part.text, depth: 0, part };
  });
}

/** The keys of the lines with the changes of both. What both have added gets one key. */
export function joinedLines(old: Line[], own: Line[], newer: Line[]): string[] {
  const shared = sharedKeys(old, own, newer, ({ part }) => part.text);
  for (const line of own) line.key = shared.get(line.key) ?? line.key;
  return joinedList(old, own, newer);
}
