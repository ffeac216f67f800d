import { randomUUID } from "node:crypto";
import type { PageBlock, PageDocument } from "@shared/content/page-document";
import {
  byKey,
  type DocumentLine,
  documentLines,
  isItem,
  known,
  lineText,
  withKeys,
} from "../blocks/known-lines";
import { likeOthers } from "../blocks/like-others";
import { withCounting, withNumbers } from "../blocks/list-numbers";
import { plainBlock } from "../blocks/plain-block";
import { tornBlocks, withWholeLines } from "../blocks/whole-lines";
import { joinedBlock } from "./joined-block";
import { joinedList } from "./joined-list";
import { mergedProps } from "./merged-value";
import { sharedKeys } from "./shared-keys";

/** A plain list has each thing once, but a step can come again. */
const isThing = ({ block }: DocumentLine) => isItem(block) && block.type !== "numberedListItem";

/** What a line of the page says, in one block or in several. */
function blocksOf(was?: DocumentLine, mine?: DocumentLine, theirs?: DocumentLine): PageBlock[] {
  const latest = theirs ?? mine ?? was;
  if (!latest) return [];
  if (!was || !mine || !theirs || mine.version === was.version) return [latest.block];
  if (theirs.version === was.version) return [mine.block];
  return joinedBlock(plainBlock(was.block), plainBlock(mine.block), plainBlock(theirs.block));
}

/** Below which line it stands, and whether its number is the next one. */
function placeOf(was?: DocumentLine, mine = was, theirs = mine) {
  const versions = [was ?? theirs, mine ?? theirs, theirs].map((line) => ({
    above: line?.above,
    countsOn: line?.countsOn,
  }));
  const [before = {}, drafted = {}, written = {}] = versions;
  return mergedProps<Partial<DocumentLine>>(before, drafted, written);
}

/** A page that two have changed: what `own` has changed in `old` is done once more in `newer`. */
export function joinedDocument(old: PageDocument, own: PageDocument, newer: PageDocument): PageDocument {
  const lines = documentLines(old);
  const versions = withWholeLines(
    lines,
    known(lines, documentLines(own)),
    known(lines, documentLines(newer)),
  );
  const [before, mine, theirs] = versions;
  const shared = withKeys(mine, sharedKeys(before, mine, theirs, lineText, isThing));
  const drafted = likeOthers(shared, before, theirs);
  const written = likeOthers(theirs, before, shared);
  const maps = [before, drafted, written].map((list) => byKey(withCounting(list)));

  const document: PageDocument = [];
  /** The last line, and those that it stands below. */
  let open: { key: string; block: PageBlock }[] = [];
  const ids = new Set<string>();
  function freeId(id: string): string {
    const free = ids.has(id) ? randomUUID() : id;
    ids.add(free);
    return free;
  }
  const counting = new Set<string>();
  // Boxes for a whole list, or bold times, don't bring back what the user has taken out of it.
  const worded = drafted.map((line) => {
    const was = maps[0]?.get(line.key);
    return was && lineText(was) === lineText(line) ? { ...line, version: was.version } : line;
  });
  for (const key of joinedList(before, worded, written)) {
    const line = maps.map((map) => map.get(key)) as [DocumentLine?, DocumentLine?, DocumentLine?];
    const { above, countsOn } = placeOf(...line);
    open = open.slice(0, open.findIndex((each) => each.key === above) + 1);
    const blocks = blocksOf(...line)
      .flatMap(tornBlocks)
      .map((block) => ({ ...block, id: freeId(block.id), children: [] }));
    (open.at(-1)?.block.children ?? document).push(...blocks);
    if (blocks[0]) open.push({ key, block: blocks[0] });
    if (blocks[0] && countsOn) counting.add(blocks[0].id);
  }
  return withNumbers(document, counting);
}
