import { randomUUID } from "node:crypto";
import type { PageBlock, PageDocument } from "@shared/content/page-document";
import { isItem, known, type Line, linesOf, withKeys } from "./document-lines";
import { joinedBlock, ofType } from "./joined-block";
import { joinedList } from "./joined-list";
import { mergedValue } from "./merged-value";
import { plainBlock } from "./plain-block";
import { sharedKeys } from "./shared-keys";
import { tornBlocks, withWholeLines } from "./whole-lines";

/** A list can have become another one meanwhile, and what is new in it is like the others: a box to tick, or a step. */
function likeItsList(line: Line, lines: Line[], old: Map<string, Line>, other: Map<string, Line>): PageBlock {
  const place = lines.indexOf(line);
  const isOutside = (each: Line) => each.above === line.above && each.block.type !== line.block.type;
  const [before, after] = [lines.slice(0, place).reverse(), lines.slice(place + 1)].map((side) => {
    const end = side.findIndex(isOutside);
    return side.slice(0, end < 0 ? undefined : end).filter((each) => each.above === line.above);
  });
  const model = [...(before ?? []), ...(after ?? [])].find(({ key }) => old.has(key) && other.has(key));
  const [was, now] = [old, other].map((version) => version.get(model?.key ?? "")?.block);
  if (!was || !now || !isItem(line.block) || !isItem(now) || was.type !== line.block.type) return line.block;
  return ofType(line.block, now.type);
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
  const drafted = withKeys(mineOnly, sharedKeys(before, mineOnly, written, isThing));
  const [was, mine, theirs] = [before, drafted, written].map(
    (lines) => new Map(lines.map((line) => [line.key, line])),
  );

  function blocksOf(key: string): PageBlock[] {
    const [first, second, third] = [was?.get(key), mine?.get(key), theirs?.get(key)];
    if (!was || !mine || !theirs) return [];
    if (!first && !second && third) return [likeItsList(third, written, was, mine)];
    if (!first && !third && second) return [likeItsList(second, drafted, was, theirs)];
    const one = third ?? second;
    if (!one) return first ? [first.block] : [];
    if (!first || !second || !third || first.version === second.version) return [one.block];
    if (first.version === third.version) return [second.block];
    return joinedBlock(plainBlock(first.block), plainBlock(second.block), plainBlock(third.block));
  }

  const document: PageDocument = [];
  let open: { key: string; block: PageBlock }[] = [];
  const ids = new Set<string>();
  for (const key of joinedList(before, drafted, written)) {
    const [first, second = first, third = second] = [was?.get(key), mine?.get(key), theirs?.get(key)];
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
