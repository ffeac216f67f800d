/*
 * Describes the stored form of a page's text as schemas and checks unknown values against it.
 * Inline items build up to table cells and to the own part of each block type; the types are
 * inferred from the same schemas, so both change together. The nesting of blocks isn't in a
 * schema: `validPageDocument` measures the whole value, then walks the tree, giving each block
 * without its children to the schema. Strict objects refuse unknown keys, so a new property has to
 * be added here before a page with it passes.
 */
import { isObject } from "@shared/util/guards";
import { accepts, boundedList, wholeFrom } from "@shared/util/shapes";
import { utf8Length } from "@shared/util/utf8";
import * as z from "zod/mini";
import { localId as id } from "./content-id";
import { shownReference } from "./workspace-references";

/**
 * Counts the blocks of a whole page, nested ones included.
 */
export const MAX_BLOCKS = 1000;
/** Counted from 0, so that a block on the last level may still have an empty list of children. */
export const MAX_LIST_DEPTH = 8;
const MAX_DOCUMENT_BYTES = 1_000_000;
const MAX_HREF_LENGTH = 4096;
export const MAX_TABLE_ROWS = 200;
export const MAX_TABLE_COLUMNS = 30;

const color = z.enum([
  "default",
  "gray",
  "brown",
  "red",
  "orange",
  "yellow",
  "green",
  "blue",
  "purple",
  "pink",
]);
const flag = z.optional(z.boolean());
const colors = { textColor: z.optional(color), backgroundColor: z.optional(color) };

export const textStyles = z.strictObject({
  bold: flag,
  italic: flag,
  underline: flag,
  strike: flag,
  code: flag,
  ...colors,
});

const textItem = z.strictObject({ type: z.literal("text"), text: z.string(), styles: textStyles });

/** An address that a click may follow: of the web, of mail, or relative. */
export function isSafeHref(href: string): boolean {
  // Browsers drop tabs and line breaks inside an address and blanks around it. With them let
  // through, a scheme could be split so that the pattern below takes the address for a relative
  // one.
  const isPlain = href === href.trim() && Array.from(href).every((character) => character >= " ");
  // Without a scheme an address counts as relative: "notes/a:b" passes, as the slash comes before
  // the colon, while "ftp:x" is refused.
  return (
    href.length <= MAX_HREF_LENGTH &&
    isPlain &&
    (/^(https?:\/\/|mailto:)/i.test(href) || !/^[a-z][a-z0-9+.-]*:/i.test(href))
  );
}

const inlineItem = z.discriminatedUnion("type", [
  textItem,
  z.strictObject({ type: z.literal("reference"), props: shownReference }),
  z.strictObject({
    type: z.literal("link"),
    href: z.string().check(z.refine(isSafeHref)),
    content: z.array(textItem),
  }),
]);

const inline = z.array(inlineItem);
const look = { ...colors, textAlignment: z.optional(z.enum(["left", "center", "right", "justify"])) };
const plain = z.strictObject(look);

const span = z.optional(wholeFrom(1).check(z.maximum(30)));
export const cellProps = z.strictObject({ ...look, colspan: span, rowspan: span });
const tableCell = z.strictObject({ type: z.literal("tableCell"), props: cellProps, content: inline });
const headers = z.optional(z.literal([0, 1]));
/**
 * Null stands for a column without a set width; zero is refused.
 */
const columnWidth = z.nullable(z.number().check(z.positive(), z.maximum(10_000)));

export const blockProps = {
  paragraph: plain,
  bulletListItem: plain,
  quote: plain,
  table: plain,
  heading: z.strictObject({
    ...look,
    level: z.optional(z.literal([1, 2, 3, 4, 5, 6])),
    isToggleable: flag,
  }),
  numberedListItem: z.strictObject({ ...look, start: z.optional(wholeFrom(1)) }),
  checkListItem: z.strictObject({ ...look, checked: flag }),
  codeBlock: z.strictObject({
    ...look,
    language: z.optional(z.string().check(z.regex(/^[A-Za-z0-9_+-]{0,40}$/))),
  }),
};

const tableContent = z.strictObject({
  type: z.literal("tableContent"),
  columnWidths: boundedList(columnWidth, MAX_TABLE_COLUMNS),
  headerRows: headers,
  headerCols: headers,
  rows: boundedList(
    z.strictObject({ cells: boundedList(z.union([inline, tableCell]), MAX_TABLE_COLUMNS, 1) }),
    MAX_TABLE_ROWS,
    1,
  ),
});

/** A block without its children. */
const ownPart = z.discriminatedUnion("type", [
  z.strictObject({
    id,
    type: z.enum(["paragraph", "bulletListItem", "quote"]),
    props: plain,
    content: inline,
  }),
  z.strictObject({ id, type: z.literal("heading"), props: blockProps.heading, content: inline }),
  z.strictObject({
    id,
    type: z.literal("numberedListItem"),
    props: blockProps.numberedListItem,
    content: inline,
  }),
  z.strictObject({ id, type: z.literal("checkListItem"), props: blockProps.checkListItem, content: inline }),
  z.strictObject({ id, type: z.literal("codeBlock"), props: blockProps.codeBlock, content: inline }),
  z.strictObject({ id, type: z.literal("table"), props: plain, content: tableContent }),
]);

export type InlineItem = z.infer<typeof inlineItem>;
export type TableContent = z.infer<typeof tableContent>;
export type PageBlock = z.infer<typeof ownPart> & { children: PageBlock[] };

/** The blocks of a page's top level. */
export type PageDocument = PageBlock[];

const validOwnPart = accepts(ownPart);

function jsonBytes(value: unknown): number {
  try {
    return utf8Length(JSON.stringify(value) ?? "");
  } catch {
    // A value that can't be written as JSON, such as one with a cycle, counts as too large and is
    // refused before the walk.
    return Infinity;
  }
}

/** The size comes first: what passes it is no deeper than the walk can follow. */
export function validPageDocument(value: unknown): value is PageDocument {
  // One set for the whole walk: it finds an id used twice at any depth and counts the blocks by
  // its size.
  const ids = new Set<unknown>();

  function validBlock(block: unknown, depth: number): boolean {
    // Checked before the id is added, so the 1,000th block passes and the 1,001st doesn't.
    if (!isObject(block) || ids.size === MAX_BLOCKS || ids.has(block.id)) return false;
    ids.add(block.id);
    // The strict schema of the own part would refuse `children` as an unknown key.
    const { children, ...own } = block;
    return validOwnPart(own) && validBlocks(children, depth + 1);
  }

  function validBlocks(blocks: unknown, depth: number): boolean {
    // A block without children needs an empty list, not a missing one. The list at depth 8 must be
    // empty, as the children of a block in it would be at depth 9; so blocks nest eight levels
    // deep.
    return (
      Array.isArray(blocks) && depth <= MAX_LIST_DEPTH && blocks.every((block) => validBlock(block, depth))
    );
  }

  return jsonBytes(value) <= MAX_DOCUMENT_BYTES && validBlocks(value, 0);
}
