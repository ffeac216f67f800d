import { randomUUID } from "node:crypto";
import type { PageBlock } from "@shared/content/page-document";
import { blockText } from "@shared/content/reference-blocks";
import { canonicalChange } from "@shared/util/canonical";
import type { Entry } from "./entry";
import { isTitle } from "./page-lines";
import { plainBlock } from "./plain-block";

/** A block without those below it. */
export interface DocumentLine extends Entry {
  block: PageBlock;
  /** The key of the one that it is indented below. */
  above?: string;
  /** Whether its number is the next one. */
  countsOn?: boolean;
}

export const lineText = ({ block }: DocumentLine) => blockText(block).trim();

export const isItem = ({ type }: PageBlock) => type.endsWith("ListItem");

/** Headings have their level, all else lies below them. */
function depthOf(block: PageBlock, indent: number): number {
  if (indent > 0) return 8 + indent;
  if (block.type === "heading") return block.props.level ?? 1;
  return isTitle(block) ? 7 : 8;
}

export const documentLines = (blocks: PageBlock[], indent = 0, above?: string): DocumentLine[] =>
  blocks.flatMap((block) => {
    const { id, ...version } = plainBlock(block);
    const line = {
      key: id,
      version: canonicalChange(version),
      depth: depthOf(block, indent),
      isItem: isItem(block),
      block,
      above,
    };
    return [line, ...documentLines(block.children, indent + 1, id)];
  });

export const byKey = (lines: DocumentLine[]) => new Map(lines.map((line) => [line.key, line]));

export const withKeys = (lines: DocumentLine[], keys: Map<string, string>) =>
  lines.map((line) => ({
    ...line,
    key: keys.get(line.key) ?? line.key,
    above: line.above && (keys.get(line.above) ?? line.above),
  }));

/**
 * The lines with the keys that they had. What was cut and pasted has a new id, but the same words. Where Enter was pressed before
 * a line, the new one above it has got its id, and with the Delete key a line gets that of the empty one above it. A table that
 * stands for a task is no version of it.
 */
export function known(old: DocumentLine[], next: DocumentLine[]): DocumentLine[] {
  const before = new Map(old.map((line) => [line.key, line]));
  const holders = new Map(next.map((line) => [line.key, line]));
  const isTable = (line?: DocumentLine) => line?.block.type === "table";
  const textOf = (line?: DocumentLine) => line && lineText(line);
  const left = old.filter((line) => textOf(line) && textOf(line) !== textOf(holders.get(line.key)));
  const keys = new Map<string, string>();
  for (const [place, line] of next.entries()) {
    const own = before.get(line.key);
    if (own && isTable(own) !== isTable(line)) keys.set(line.key, randomUUID());
    if (textOf(own) === textOf(line)) continue;
    const isBefore = (was: DocumentLine) => {
      const holder = holders.get(was.key);
      return !holder || (!own && holder === next[place - 1]);
    };
    const was = left.find((each) => textOf(each) === textOf(line) && isBefore(each));
    if (!was) continue;
    left.splice(left.indexOf(was), 1);
    keys.set(line.key, was.key).set(was.key, line.key);
  }
  return withKeys(next, keys);
}
