import { randomUUID } from "node:crypto";
import {
  blockProps,
  type InlineItem,
  type PageBlock,
  type PageDocument,
} from "@shared/content/page-document";
import { blockInline, blockText } from "@shared/content/reference-blocks";
import { canonicalChange } from "@shared/util/canonical";
import { isTitle } from "../blocks/page-lines";
import { partOf } from "../parts";
import { type Entry, joinedList } from "./joined-list";
import { joinedTable } from "./joined-table";
import { joinedWords } from "./joined-words";
import { isSame, mergedProps, mergedValue } from "./merged-value";
import { plainBlock } from "./plain-block";
import { sharedKeys } from "./shared-keys";

/** A block without those below it. */
interface Line extends Entry {
  block: PageBlock;
  /** The key of the one that it is indented below. */
  above?: string;
}

const isItem = ({ type }: PageBlock) => type.endsWith("ListItem");

/** Headings have their level, all else lies below them. */
function depthOf(block: PageBlock, indent: number): number {
  if (indent > 0) return 8 + indent;
  if (block.type === "heading") return block.props.level ?? 1;
  return isTitle(block) ? 7 : 8;
}

const linesOf = (blocks: PageBlock[], indent = 0, above?: string): Line[] =>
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
    return [line, ...linesOf(block.children, indent + 1, id)];
  });

const withKeys = (lines: Line[], keys: Map<string, string>) =>
  lines.map((line) => ({
    ...line,
    key: keys.get(line.key) ?? line.key,
    above: line.above && (keys.get(line.above) ?? line.above),
  }));

/**
 * The lines with the keys that they had. What was cut and pasted has a new id, but the same words. Where Enter was pressed before
 * a line, the new one above it has got its id. And a table that stands for a task is no version of it.
 */
function known(old: Line[], next: Line[]): Line[] {
  const before = new Map(old.map((line) => [line.key, line]));
  const holders = new Map(next.map((line) => [line.key, line]));
  const isTable = (line?: Line) => line?.block.type === "table";
  const textOf = (line?: Line) => line && blockText(line.block).trim();
  const left = old.filter((line) => textOf(line) && textOf(line) !== textOf(holders.get(line.key)));
  const keys = new Map<string, string>();
  for (const [place, line] of next.entries()) {
    const own = before.get(line.key);
    if (own && isTable(own) !== isTable(line)) keys.set(line.key, randomUUID());
    if (own) continue;
    const isBefore = (was: Line) => [undefined, next[place - 1]].includes(holders.get(was.key));
    const was = left.find((each) => textOf(each) === textOf(line) && isBefore(each));
    if (!was) continue;
    left.splice(left.indexOf(was), 1);
    keys.set(line.key, was.key).set(was.key, line.key);
  }
  return withKeys(next, keys);
}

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

/** Whether one has all words of the other. */
function isLonger(one: PageBlock, other: PageBlock): boolean {
  const [words, others] = [one, other].map((block) => partOf(blockText(block).toLowerCase()).words);
  return Array.from(others ?? []).every((word) => words?.has(word));
}

/** A tick is for what the task said then, so it must not get to another one that has come for it. */
function isOtherTask(old: PageBlock, own: PageBlock, newer: PageBlock): boolean {
  const [ticked, worded] = isSame(old.props, own.props) ? [newer, own] : [own, newer];
  if (old.type !== "checkListItem" || isSame(old.props, ticked.props)) return false;
  return !isLonger(worded, old) && !isLonger(old, worded);
}

/** What a block of this type can't have is left out, such as the tick of a task that has become a step. */
function ofType(block: PageBlock, type: PageBlock["type"]): PageBlock {
  const props = Object.entries(block.props).filter(([key]) => key in blockProps[type].shape);
  return { ...block, type, props: Object.fromEntries(props) } as PageBlock;
}

/** A block with the changes of both, or the user's and the other one. */
function joinedBlock(old: PageBlock, own: PageBlock, newer: PageBlock): PageBlock[] {
  const type = mergedValue(old.type, own.type, newer.type, () => newer.type);
  const props = mergedProps(old.props, own.props, newer.props);
  if (old.type === "table" && own.type === "table" && newer.type === "table")
    return [{ ...newer, props, content: joinedTable(old.content, own.content, newer.content) }];
  const contents = [old, own, newer].map(blockInline) as [InlineItem[], InlineItem[], InlineItem[]];
  const content = isOtherTask(old, own, newer)
    ? undefined
    : mergedValue<InlineItem[] | undefined>(...contents, () => joinedWords(...contents));
  if (content) return [ofType({ ...newer, props, content } as PageBlock, type)];
  return [newer, own].map((block) => ofType(block, type));
}

/** A page that two have changed: what `own` has changed in `old` is done once more in `newer`. */
export function joinedDocument(old: PageDocument, own: PageDocument, newer: PageDocument): PageDocument {
  const before = linesOf(old);
  const written = known(before, linesOf(newer));
  const mineOnly = known(before, linesOf(own));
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
    const blocks = blocksOf(key).map((block) => {
      const id = ids.has(block.id) ? randomUUID() : block.id;
      ids.add(id);
      return { ...block, id, children: [] };
    });
    (open.at(-1)?.block.children ?? document).push(...blocks);
    if (blocks[0]) open.push({ key, block: blocks[0] });
  }
  return document;
}
