import { randomUUID } from "node:crypto";
import type { PageBlock, PageDocument } from "@shared/content/page-document";
import { blockText } from "@shared/content/reference-blocks";
import { isItem, known, type Line, linesOf, withKeys } from "./document-lines";
import { joinedBlock, ofType } from "./joined-block";
import { joinedList } from "./joined-list";
import { mergedValue } from "./merged-value";
import { plainBlock } from "./plain-block";
import { sharedKeys } from "./shared-keys";
import { tornBlocks, withWholeLines } from "./whole-lines";

/**
 * A list can have become another one meanwhile, and what is new in it is like the others: a box to tick, or a step, or indented
 * below the name of a group.
 */
function likeOthers(lines: Line[], old: Map<string, Line>, other: Map<string, Line>): Line[] {
  return lines.map((line, place) => {
    if (old.has(line.key) || other.has(line.key)) return line;
    const isSibling = (each: Line) => each.above === line.above;
    const isOutside = (each: Line) => isSibling(each) && each.block.type !== line.block.type;
    const [before = [], after = []] = [lines.slice(0, place).reverse(), lines.slice(place + 1)].map(
      (side) => {
        const end = side.findIndex(isOutside);
        return side
          .slice(0, end < 0 ? undefined : end)
          .filter((each) => isSibling(each) && old.has(each.key) && other.has(each.key));
      },
    );
    const models = [...before, ...after].map(({ key }) => [old.get(key), other.get(key)] as [Line, Line]);
    const [[was, now] = []] = models;
    if (!was || !now) return line;
    const isChanged =
      was.block.type === line.block.type && models.every(([, each]) => each.block.type === now.block.type);
    const isList = isItem(line.block) && isItem(now.block);
    const block =
      isChanged && (isList || models.length > 1) ? ofType(line.block, now.block.type) : line.block;
    const isIndented = before.length > 0 && was.above !== now.above;
    return {
      ...line,
      block,
      isItem: isItem(block),
      ...(isIndented && { above: now.above, depth: now.depth }),
    };
  });
}

const isThing = ({ block }: Line) => isItem(block) && block.type !== "numberedListItem";

/** A page that two have changed: what `own` has changed in `old` is done once more in `newer`. */
export function joinedDocument(old: PageDocument, own: PageDocument, newer: PageDocument): PageDocument {
  const lines = linesOf(old);
  const [before, mineOnly, written] = withWholeLines(
    lines,
    known(lines, linesOf(own)),
    known(lines, linesOf(newer)),
  );
  const textOf = ({ block }: Line) => blockText(block).trim();
  const shared = withKeys(mineOnly, sharedKeys(before, mineOnly, written, textOf, isThing));
  const byKey = (lines: Line[]) => new Map(lines.map((line) => [line.key, line]));
  const was = byKey(before);
  const drafted = likeOthers(shared, was, byKey(written));
  const newest = likeOthers(written, was, byKey(shared));
  const [mine, theirs] = [byKey(drafted), byKey(newest)];

  function blocksOf(key: string): PageBlock[] {
    const [first, second, third] = [was.get(key), mine.get(key), theirs.get(key)];
    const one = third ?? second;
    if (!one) return first ? [first.block] : [];
    if (!first || !second || !third || first.version === second.version) return [one.block];
    if (first.version === third.version) return [second.block];
    return joinedBlock(plainBlock(first.block), plainBlock(second.block), plainBlock(third.block));
  }

  const document: PageDocument = [];
  let open: { key: string; block: PageBlock }[] = [];
  const ids = new Set<string>();
  for (const key of joinedList(before, drafted, newest)) {
    const [first, second = first, third = second] = [was.get(key), mine.get(key), theirs.get(key)];
    const above = mergedValue(first?.above, second?.above, third?.above, () => third?.above);
    open = open.slice(0, open.findIndex((each) => each.key === above) + 1);
    const blocks = blocksOf(key)
      .flatMap(tornBlocks)
      .map((block) => {
        const id = ids.has(block.id) ? randomUUID() : block.id;
        ids.add(id);
        return { ...block, id, children: [] };
      });
    (open.at(-1)?.block.children ?? document).push(...blocks);
    if (blocks[0]) open.push({ key, block: blocks[0] });
  }
  return document;
}
