import type { InlineItem, PageBlock, PageDocument, TableContent } from "@shared/content/page-document";
import { blockText } from "@shared/content/reference-blocks";
import { tableGrid } from "./table-grid";
import { writtenText } from "./written-text";

/** What would begin a list, a title, a quote or code within a paragraph, or make a title of the lines above. */
const FIRST_SIGN =
  /^(?=>\d)|(?<=[^ ]\n)(?:1(?=[.)]\s)|(?=(?:[-+*]|#{1,6})\s|>|(?:=+|([-*_])\1{2,})$|~~~|```[^`]*$))/g;
/** An item's further lines aren't indented, so any number would begin a list there. */
const ITEM_LINE_NUMBER = /(?<=[^ ]\n\d+)(?=[.)]\s)/g;
const MIN_COLUMN_WIDTH = 10;

const writtenLines = (items: InlineItem[]) => writtenText(items).replace(FIRST_SIGN, "$&\\");
const withEnds = (lines: string) => lines.replaceAll("\n", "\\\n");
/** For a title or a cell, which the end of a line would end, too. */
const oneLine = (items: InlineItem[]) => writtenText(items).replaceAll("\n", "<br>");

function writtenTable(table: TableContent): string {
  const rows = tableGrid(table).map((cells) => cells.map((cell) => oneLine(cell).replaceAll("|", "\\|")));
  const columns = Math.max(...rows.map((cells) => cells.length));
  const widths = Array.from({ length: columns }, (_, column) =>
    Math.max(MIN_COLUMN_WIDTH, ...rows.map((cells) => cells[column]?.length ?? 0)),
  );
  // Markdown has no table without a head: an empty one stands for none.
  const head = table.headerRows || table.headerCols ? (rows.shift() ?? []) : [];
  const lines = [head, widths.map((width) => "-".repeat(width)), ...rows];
  return lines
    .map((cells) => `| ${widths.map((width, column) => (cells[column] ?? "").padEnd(width)).join(" | ")} |`)
    .join("\n");
}

function writtenCode(code: string, language = "text"): string {
  let fence = "```";
  while (code.includes(fence)) fence += "`";
  return `${fence}${language}\n${code && `${code.replace(/\n$/, "")}\n`}${fence}`;
}

function writtenBlock(block: PageBlock): string {
  switch (block.type) {
    case "heading":
      return `${"#".repeat(block.props.level ?? 1)} ${oneLine(block.content)}`;
    case "quote":
      return `> ${withEnds(writtenLines(block.content)).replaceAll("\n", "\n> ")}`;
    case "codeBlock":
      return writtenCode(blockText(block), block.props.language);
    case "table":
      return writtenTable(block.content);
    case "paragraph":
      return withEnds(writtenLines(block.content));
    default: {
      const box = block.type === "checkListItem" ? `[${block.props.checked ? "x" : " "}] ` : "";
      return box + withEnds(writtenLines(block.content).replace(ITEM_LINE_NUMBER, "\\"));
    }
  }
}

/** A list that further items may join. */
interface OpenList {
  isNumbered: boolean;
  /** How deep in the document its last item stands. */
  depth: number;
  number: number;
  /** Of what stands below that item. */
  indent: string;
}

/** The Markdown text of a page. Only lists are indented in it: whatever else stands below an item ends them. */
export function writtenDocument(document: PageDocument): string {
  let text = "";
  /** From the outermost on. */
  let lists: OpenList[] = [];

  function writeItem(block: PageBlock, depth: number, ownNumber: number): void {
    const isNumbered = block.type === "numberedListItem";
    const outer = lists.filter((list) => list.depth < depth);
    const last = lists[outer.length];
    const goesOn = last?.isNumbered === isNumbered;
    if (last && !goesOn && outer.length === 0) text += "\n";
    const number = goesOn ? last.number + 1 : ownNumber;
    const sign = isNumbered ? `${number}. ` : "* ";
    const indent = outer.at(-1)?.indent ?? "";
    text += `${indent}${sign}${writtenBlock(block)}\n`;
    lists = [...outer, { isNumbered, depth, number, indent: indent + " ".repeat(sign.length) }];
  }

  function write(blocks: PageBlock[], depth: number): void {
    let number = 0;
    for (const block of blocks) {
      number = block.type === "numberedListItem" ? (block.props.start ?? number + 1) : 0;
      if (block.type.endsWith("ListItem")) writeItem(block, depth, number);
      else {
        text += `${lists.length > 0 ? "\n" : ""}${writtenBlock(block)}\n\n`;
        lists = [];
      }
      write(block.children, depth + 1);
    }
  }

  write(document, 0);
  return `${text.trim()}\n`;
}
