/*
 * Flattens a page document into a list of blocks, each reduced to styled texts and a few words on
 * its looks. BlockRows draws these, and changedBlocks compares them to decide what changed.
 * Whatever is dropped here is thus missing from the comparison too: a property left out on both
 * sides can't mark a block as changed.
 */
import { joinTexts } from "@shared/content/join-texts";
import type { InlineItem, PageBlock, PageDocument } from "@shared/content/page-document";
import { referenceURL } from "@shared/content/workspace-references";
import type { Translate } from "@shared/i18n/translate";

/** What isn't worth a word. */
const USUAL = new Map<string, unknown>([
  ["textColor", "default"],
  ["backgroundColor", "default"],
  ["textAlignment", "left"],
  ["isToggleable", false],
  ["language", ""],
  ["colspan", 1],
  ["rowspan", 1],
  ["view", "inline"],
]);

export interface StyledText {
  text: string;
  /** "bold", "strike" and the like. */
  styles: string[];
}

/** A block with all that writing it would write. */
export interface ShownBlock {
  /**
   * changedBlocks pairs the two sides by this.
   */
  id: string;
  /**
   * Zero at the top level, one more for each parent. A block that is only indented therefore
   * counts as changed.
   */
  depth: number;
  texts: StyledText[];
  /** What it is, and how it looks. */
  looks: string[];
}

/** Every block before its children. */
export const shownBlocks = (document: PageDocument | null, t: Translate, depth = 0): ShownBlock[] =>
  (document ?? []).flatMap((block) => [
    { id: block.id, depth, texts: textsOf(block), looks: looksOf(block, t) },
    ...shownBlocks(block.children, t, depth + 1),
  ]);

function looksOf({ type, props, content }: PageBlock, t: Translate): string[] {
  // These two are worded by the cases below, so they are kept out of the general list of
  // properties.
  const { level = 1, checked, ...others } = props as { level?: number; checked?: boolean };
  const looks = unusual(others);
  switch (type) {
    // The plain case goes without a name, so an ordinary paragraph has no looks.
    case "paragraph":
      return looks;
    case "heading":
      return [t("changes.blocks.heading", { level }), ...looks];
    case "checkListItem":
      return [t(checked ? "changes.blocks.ticked" : "changes.blocks.unticked"), ...looks];
    case "table": {
      const { columnWidths, headerRows, headerCols } = content;
      // Widths are told once some column has one. A null joins as nothing, so 120 and null give
      // "120, "; undefined is skipped by unusual.
      const widths = columnWidths.some((width) => width !== null) ? columnWidths.join(", ") : undefined;
      return [t("changes.blocks.table"), ...looks, ...unusual({ headerRows, headerCols, widths })];
    }
    default:
      return [t(`changes.blocks.${type}`), ...looks];
  }
}

/** Named as they are stored. */
const unusual = (looks: object): string[] =>
  Object.entries(looks).flatMap(([key, value]) => {
    // "textAlignment" becomes "text alignment".
    const name = key.replace(/[A-Z]/g, (letter) => ` ${letter.toLowerCase()}`);
    // A key that USUAL doesn't list has no usual value, so whatever is set there is shown.
    return value === undefined || value === USUAL.get(key) ? [] : `${name}: ${value}`;
  });

const plain = (text: string): StyledText => ({ text, styles: [] });
/**
 * Begins with a blank to stand off from the text before it, and adds nothing when there are no
 * remarks.
 */
const inBrackets = (remarks: string[]) => (remarks.length > 0 ? [plain(` (${remarks.join(", ")})`)] : []);

function textsOf({ type, content }: PageBlock): StyledText[] {
  if (type !== "table") return joinTexts(content).flatMap(itemTexts);
  return content.rows.flatMap(({ cells }, row) =>
    cells.flatMap((cell, column) => {
      // A cell is either a bare list of items or an object that has properties as well.
      const { content: items, props } = Array.isArray(cell) ? { content: cell, props: {} } : cell;
      // Two rows of two cells read "a | b", a line break, "c | d"; the first cell gets an empty
      // separator.
      const separator = column > 0 ? " | " : row > 0 ? "\n" : "";
      return [plain(separator), ...joinTexts(items).flatMap(itemTexts), ...inBrackets(unusual(props))];
    }),
  );
}

/** The text of a link or reference may say anything, so the user also has to see where it leads. */
function itemTexts(item: InlineItem): StyledText[] {
  if (item.type === "text") {
    // Colours hold a value where the other styles are on or off, so they are told in brackets.
    const { textColor, backgroundColor, ...flags } = item.styles;
    const styles = Object.entries(flags).flatMap(([style, isOn]) => (isOn ? style : []));
    return [{ text: item.text, styles }, ...inBrackets(unusual({ textColor, backgroundColor }))];
  }
  if (item.type === "reference") {
    const { label, view } = item.props;
    return [plain(label), ...inBrackets([referenceURL(item.props), ...unusual({ view })])];
  }
  // An address that is its own text isn't repeated.
  const isAddress = item.content.map(({ text }) => text).join("") === item.href;
  return [...joinTexts(item.content).flatMap(itemTexts), ...(isAddress ? [] : inBrackets([item.href]))];
}
