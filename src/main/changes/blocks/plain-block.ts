import { joinTexts } from "@shared/content/join-texts";
import { blockProps, type InlineItem, type PageBlock } from "@shared/content/page-document";
import { withCells } from "./kept-block";

/** The editor also writes down what a block has without a word about it. */
const isSaid = ([key, value]: [string, unknown]) =>
  value !== undefined && (key === "level" || !["default", "left", false, 1].includes(value as string));

function plainProps<Props extends object>(props: Props): Props {
  return Object.fromEntries(Object.entries(props).filter(isSaid)) as Props;
}

const plainItems = (items: InlineItem[]) =>
  joinTexts(
    items.map((item) => (item.type === "link" ? { ...item, content: joinTexts(item.content) } : item)),
  );

/** The editor puts a blank behind a mention, and takes it away when the line is dragged. */
const withoutLastBlank = (items: InlineItem[]) =>
  joinTexts(
    items.map((item, at) =>
      item.type === "text" && !items[at + 1] ? { ...item, text: item.text.trimEnd() } : item,
    ),
  );

function plainContent(block: PageBlock): PageBlock["content"] {
  if (block.type === "table")
    return withCells(block.content, (cell) => ({
      ...cell,
      props: plainProps(cell.props),
      content: plainItems(cell.content),
    }));
  const items = plainItems(block.content);
  return block.type === "codeBlock" ? items : withoutLastBlank(items);
}

/** A block without those below it, and without what nobody sees: blocks that look the same are the same. */
export const plainBlock = (block: PageBlock) =>
  ({ ...block, props: plainProps(block.props), content: plainContent(block), children: [] }) as PageBlock;

/** What a block of this type can't have is left out, such as the tick of a task that has become a step. */
export function ofType(block: PageBlock, type: PageBlock["type"]): PageBlock {
  const props = Object.entries(block.props).filter(([key]) => key in blockProps[type].shape);
  return { ...block, type, props: Object.fromEntries(props) } as PageBlock;
}
