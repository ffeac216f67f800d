import { joinTexts } from "@shared/content/join-texts";
import type { InlineItem, PageBlock, TableContent } from "@shared/content/page-document";
import { cellsOf } from "../blocks/kept-block";

/** The editor also writes down what a block has without a word about it. */
const isSaid = (value: unknown) =>
  value !== undefined && !["default", "left", false, 1].includes(value as string);

function plainProps<Props extends object>(props: Props): Props {
  return Object.fromEntries(Object.entries(props).filter(([, value]) => isSaid(value))) as Props;
}

const plainItems = (items: InlineItem[]) =>
  joinTexts(
    items.map((item) => (item.type === "link" ? { ...item, content: joinTexts(item.content) } : item)),
  );

const plainTable = (table: TableContent): TableContent => ({
  ...table,
  rows: table.rows.map((row) => ({
    cells: cellsOf(row).map((cell) => ({
      ...cell,
      props: plainProps(cell.props),
      content: plainItems(cell.content),
    })),
  })),
});

/** A block without those below it, and without what nobody sees: blocks that look the same are the same. */
export function plainBlock(block: PageBlock): PageBlock {
  const content = block.type === "table" ? plainTable(block.content) : plainItems(block.content);
  return { ...block, props: plainProps(block.props), content, children: [] } as PageBlock;
}
