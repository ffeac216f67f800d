import { matches } from "@shared/matching/matches";
import type { Part } from "@shared/matching/parts";
import type { Entry } from "../blocks/entry";
import { joinedList } from "./joined-list";
import { sharedKeys } from "./shared-keys";

/** A line of a text, or a row or column of a table. */
export interface Line<Each extends Part = Part> extends Entry {
  part: Each;
}

/** They have no ids. The same ones have the same words, or most of them, or stand between the same others. */
export function linesOf<Each extends Part>(parts: Each[], name: string, old: Line[] = []): Line<Each>[] {
  const before = matches(
    old.map(({ part }) => part),
    parts,
  );
  return parts.map((part, place) => {
    const was = old.find((line) => line.part === before.get(part));
    // Who has only put a full stop behind it needs no line that somebody else has taken out.
    const version = Array.from(part.words).join(" ");
    // A line goes along with the one that it was first indented below.
    return { key: was?.key ?? `${name} ${place}`, version, depth: was?.depth ?? part.indent ?? 0, part };
  });
}

/** The keys of the lines with the changes of both. What both have added gets one key. */
export function joinedLines(old: Line[], own: Line[], newer: Line[]): string[] {
  const shared = sharedKeys(old, own, newer, ({ part }) => part.text);
  for (const line of own) line.key = shared.get(line.key) ?? line.key;
  return joinedList(old, own, newer);
}
