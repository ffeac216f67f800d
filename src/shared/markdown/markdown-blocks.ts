import { blockProps, MAX_TABLE_COLUMNS, MAX_TABLE_ROWS, type PageBlock } from "@shared/content/page-document";
import { recordOf } from "@shared/util/loose";
import type { Blockquote, List, Nodes, Root, RootContent, Table } from "mdast";
import remarkParse from "remark-parse";
import { unified } from "unified";
import { MARKDOWN_PLUGINS } from "./markdown-plugins";
import { createWordReader, textItem } from "./markdown-words";
import { splitMarkdown } from "./split-markdown";

/** What other programs keep about a file at its top. Its lines mean nothing when they are joined. */
const FRONT_MATTER = /^---\r?\n(?=[\w-]+:)((?:[^\r\n]+\r?\n)+?)---[ \t]*(?=\r?\n|$)/;

const parser = unified().use(remarkParse).use(MARKDOWN_PLUGINS).freeze();

/** The editor gives it an id. */
export const blockOf = (type: PageBlock["type"], content: unknown, props = {}, children: PageBlock[] = []) =>
  ({ type, props, content, children }) as unknown as PageBlock;

export function codeBlock(text: string, language = ""): PageBlock {
  const isKnown = blockProps.codeBlock.safeParse({ language }).success;
  return blockOf("codeBlock", [textItem(text)], { language: isKnown ? language : "" });
}

/** Reads markup within a text, or answers nothing if a page can hold none of it. That takes a browser. */
type MarkupReader = (markup: string) => PageBlock[] | null;

/** The blocks of a text that the parser can read at once. `lineEnd` stands where a line of a paragraph ended. */
function proseBlocks(source: string, lineEnd: string, readMarkup?: MarkupReader): PageBlock[] {
  const tree = parser.runSync(parser.parse(source), source) as Root;
  const sourceOf = ({ position }: Nodes) =>
    position ? source.slice(position.start.offset, position.end.offset) : "";
  const inline = createWordReader(sourceOf, lineEnd);

  /** What a page can't hold has a line for each of its own, and words between tags are read as all others. */
  const writtenLines = (text: string): PageBlock[] =>
    text.split("\n").flatMap((line) => {
      if (/^\s*\p{L}/u.test(line)) return proseBlocks(line.trim(), lineEnd, readMarkup);
      return line.trim() ? blockOf("paragraph", [textItem(line.trim())]) : [];
    });

  /** A quote of a page holds nothing but text; whatever else it has goes below that. */
  const quoteBlocks = (node: Blockquote) =>
    blocksOf(node.children).reduce<PageBlock[]>((quotes, block) => {
      if (block.type === "paragraph") quotes.push({ ...block, type: "quote" });
      else (quotes.at(-1)?.children ?? quotes).push(block);
      return quotes;
    }, []);

  const listBlocks = ({ ordered, start, children }: List): PageBlock[] =>
    children.map((item, index) => {
      const [first, ...others] = item.children;
      const isText = first?.type === "paragraph";
      const words = isText ? inline(first.children) : [];
      const below = blocksOf(isText ? others : item.children);
      const { value: number } = recordOf(recordOf(item.data).hProperties);
      if (number) return blockOf("paragraph", [textItem(`${number}. `), ...words], {}, below);
      if (typeof item.checked === "boolean")
        return blockOf("checkListItem", words, { checked: item.checked }, below);
      const props = ordered && index === 0 && start && start > 1 ? { start } : {};
      return blockOf(ordered ? "numberedListItem" : "bulletListItem", words, props, below);
    });

  function tableBlock(table: Table): PageBlock {
    const columns = Math.max(...table.children.map((row) => row.children.length));
    if (columns > MAX_TABLE_COLUMNS || table.children.length > MAX_TABLE_ROWS)
      return codeBlock(sourceOf(table));
    // Markdown has no table without a head: an empty one stands for none.
    const hasHead =
      table.children.length === 1 || table.children[0]?.children.some((cell) => cell.children[0]);
    const rows = table.children.slice(hasHead ? 0 : 1).map((row) => ({
      cells: row.children.map((cell, column) => ({
        type: "tableCell",
        props: { textAlignment: table.align?.[column] ?? "left" },
        content: inline(cell.children),
      })),
    }));
    const columnWidths = Array(columns).fill(null);
    return blockOf("table", { type: "tableContent", columnWidths, ...(hasHead && { headerRows: 1 }), rows });
  }

  function blocksOf(nodes: RootContent[]): PageBlock[] {
    return nodes.flatMap((node): PageBlock[] => {
      switch (node.type) {
        case "paragraph":
          return [blockOf("paragraph", inline(node.children))];
        case "heading":
          return [blockOf("heading", inline(node.children), { level: node.depth })];
        case "blockquote":
          return quoteBlocks(node);
        case "list":
          return listBlocks(node);
        case "code":
          return [codeBlock(node.value, node.lang ?? "text")];
        case "table":
          return [tableBlock(node)];
        case "html":
          return readMarkup?.(node.value) ?? writtenLines(node.value);
        default:
          return writtenLines(sourceOf(node));
      }
    });
  }
  return blocksOf(tree.children);
}

/** What a page can show of a Markdown text, and the rest of it as it was written. */
export function markdownBlocks(body: string, lineEnd: string, readMarkup?: MarkupReader): PageBlock[] {
  const pieces = splitMarkdown(body.replace(/^\uFEFF/, "").replace(FRONT_MATTER, "```yaml\n$1```"));
  return pieces.flatMap((piece, index) => {
    if (piece.kind === "prose") return proseBlocks(piece.text, lineEnd, readMarkup);
    if (piece.kind === "code") return codeBlock(piece.text.replace(/\n$/, ""), piece.language || "text");
    // What would take too long is cut into parts for answers.
    if (pieces[index - 1]?.kind === "plain") return [];
    const end = pieces.findIndex(({ kind }, at) => at > index && kind !== "plain");
    const parts = pieces.slice(index, end < 0 ? undefined : end).map(({ text }) => text);
    return codeBlock(parts.join("").trimEnd());
  });
}
