import type { InlineItem, PageBlock } from "./page-document";
import { blockInline } from "./reference-blocks";

/**
 * The block as a page says it that others read: what lies in another store may be private, so it goes without its name, as
 * records do. Whoever may see it is shown that by the reference itself.
 */
export function withoutNamesOutside(storeId: string, block: PageBlock): PageBlock {
  const isOutside = (item: InlineItem) =>
    item.type === "reference" && item.props.authority !== "zol" && item.props.workspaceId !== storeId;
  const nameless = (items: InlineItem[]) =>
    items.map((item) =>
      item.type === "reference" && isOutside(item) ? { ...item, props: { ...item.props, label: "" } } : item,
    );
  if (!blockInline(block).some(isOutside)) return block;
  if (block.type !== "table") return { ...block, content: nameless(block.content) };
  const rows = block.content.rows.map(({ cells }) => ({
    cells: cells.map((cell) =>
      Array.isArray(cell) ? nameless(cell) : { ...cell, content: nameless(cell.content) },
    ),
  }));
  return { ...block, content: { ...block.content, rows } };
}
