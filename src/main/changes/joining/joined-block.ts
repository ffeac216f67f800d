import type { InlineItem, PageBlock } from "@shared/content/page-document";
import { blockInline } from "@shared/content/reference-blocks";
import { ofType } from "../blocks/plain-block";
import { joinedTable } from "./joined-table";
import { joinedText } from "./joined-text";
import { isOtherText, joinedWords } from "./joined-words";
import { isSame, mergedProps, mergedValue } from "./merged-value";

/** A tick is for what the task said then, so it must not get to another one that has come for it. */
function isOtherTask(old: PageBlock, own: PageBlock, newer: PageBlock): boolean {
  const [ticked, worded] = isSame(old.props, own.props) ? [newer, own] : [own, newer];
  if (old.type !== "checkListItem" || isSame(old.props, ticked.props)) return false;
  return isOtherText(blockInline(old), blockInline(worded));
}

/** A block with the changes of both, or the user's and the other one. */
export function joinedBlock(old: PageBlock, own: PageBlock, newer: PageBlock): PageBlock[] {
  const type = mergedValue(old.type, own.type, newer.type, () => newer.type);
  const props = mergedProps(old.props, own.props, newer.props);
  if (old.type === "table" && own.type === "table" && newer.type === "table")
    return [{ ...newer, props, content: joinedTable(old.content, own.content, newer.content) }];
  const contents = [old, own, newer].map(blockInline) as [InlineItem[], InlineItem[], InlineItem[]];
  const content = isOtherTask(old, own, newer)
    ? undefined
    : mergedValue<InlineItem[] | undefined>(...contents, () => joinedText(contents, joinedWords));
  if (content) return [ofType({ ...newer, props, content } as PageBlock, type)];
  return [newer, own].map((block) => ofType(block, type));
}
