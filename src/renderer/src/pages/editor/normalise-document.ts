import {
  blockProps,
  cellProps,
  type InlineItem,
  MAX_LIST_DEPTH,
  MAX_TABLE_ROWS,
  type PageBlock,
  type PageDocument,
  type TableContent,
  textStyles,
} from "@shared/content/page-document";
import { validReference } from "@shared/content/workspace-references";
import { isPageLink, linkItem, textItem } from "@shared/markdown/markdown-words";
import { inBatches } from "@shared/util/batches";
import type * as z from "zod/mini";
import type { EditorBlock } from "./editor-schema";

type EditorTable = Extract<EditorBlock["content"], { type: "tableContent" }>;
type EditorText = Exclude<EditorBlock["content"], EditorTable | undefined>;

/** The members that the schema accepts; every member of the schemas used here may be absent. */
function accepted<Shape extends z.core.$ZodShape>({ shape }: z.ZodMiniObject<Shape>, values: object) {
  const kept = Object.entries(values).filter(([key, value]) => {
    const member = Object.hasOwn(shape, key) ? (shape[key] as z.ZodMiniType) : undefined;
    return value !== undefined && member?.safeParse(value).success;
  });
  return Object.fromEntries(kept) as z.infer<z.ZodMiniObject<Shape>>;
}

const ownText = ({ text, styles }: { text: string; styles: object }) =>
  textItem(text, accepted(textStyles, styles));

function inlineItems(items: EditorText): InlineItem[] {
  return items.flatMap((item): InlineItem | InlineItem[] => {
    if (item.type === "text") return ownText(item);
    if (item.type === "link") {
      const content = item.content.map(ownText);
      return isPageLink(item.href) ? linkItem(item.href, content) : content;
    }
    const { props } = item;
    return validReference(props, true) ? { type: "reference", props } : textItem(props.label);
  });
}

function tableContent({ columnWidths, headerRows, headerCols, rows }: EditorTable): TableContent {
  return {
    type: "tableContent",
    columnWidths: columnWidths.map((width) => width ?? null),
    ...(headerRows && { headerRows: 1 }),
    ...(headerCols && { headerCols: 1 }),
    rows: rows.map(({ cells }) => ({
      cells: cells.map((cell) =>
        "props" in cell
          ? { type: "tableCell", props: accepted(cellProps, cell.props), content: inlineItems(cell.content) }
          : inlineItems(cell),
      ),
    })),
  };
}

/** One block without its children. A table with more rows than the store takes goes on in further ones. */
export function normaliseBlock({ id, type, props, content }: EditorBlock): PageBlock[] {
  if (type !== "table") {
    const own = accepted(blockProps[type], props);
    // An unknown language is none, where a missing one would mean the editor's default.
    const known = type === "codeBlock" ? { language: "", ...own } : own;
    return [{ id, type, props: known, content: inlineItems(content), children: [] } as PageBlock];
  }
  const { rows, ...table } = tableContent(content);
  return inBatches(rows, MAX_TABLE_ROWS).map((ownRows, part) => ({
    id: part === 0 ? id : `${id}-${part}`,
    type,
    props: accepted(blockProps.table, props),
    content: { ...table, rows: ownRows },
    children: [],
  }));
}

/**
 * What the editor holds, as the store accepts it: without foreign colours, and with the text alone of a link that may
 * not be followed. Blocks nested too deeply follow the last one that may hold them.
 */
export function normaliseDocument(
  blocks: readonly EditorBlock[],
  ownBlocks: (block: EditorBlock) => PageBlock[] = normaliseBlock,
  depth = 0,
): PageDocument {
  const isDeepest = depth + 1 === MAX_LIST_DEPTH;
  return blocks.flatMap((block) => {
    const [first, ...more] = ownBlocks(block);
    const children = normaliseDocument(block.children, ownBlocks, isDeepest ? depth : depth + 1);
    if (!first) return children;
    return isDeepest ? [first, ...more, ...children] : [{ ...first, children }, ...more];
  });
}
