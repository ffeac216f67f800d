import { MARKDOWN_PLUGINS } from "@shared/markdown/markdown-plugins";
import type { List, Nodes, Root } from "mdast";
import remarkParse from "remark-parse";
import { unified } from "unified";

const parser = unified().use(remarkParse).use(MARKDOWN_PLUGINS).freeze();

/** What parts the pieces of a line. All others are lines themselves. */
const SEPARATORS: { [Type in Nodes["type"]]?: string } = {
  paragraph: "",
  heading: "",
  strong: "",
  emphasis: "",
  delete: "",
  link: "",
  tableCell: "",
  tableRow: ", ",
};

const numbered = ({ children, start }: List) =>
  children.map((item, index) => `${item.data?.hProperties?.value ?? (start ?? 1) + index}. ${wordsOf(item)}`);

function wordsOf(node: Nodes): string {
  if ("value" in node) return node.type === "code" ? "" : node.value;
  if (node.type === "image") return node.alt ?? "";
  if (node.type === "break") return "\n";
  if (!("children" in node)) return "";
  const parts = node.type === "list" && node.ordered ? numbered(node) : node.children.map(wordsOf);
  return parts.filter(Boolean).join(SEPARATORS[node.type] ?? "\n");
}

/** What somebody who reads a Markdown text aloud would say: none of its own signs, no addresses and no blocks of code. */
export const spokenWords = (markdown: string): string =>
  wordsOf(parser.runSync(parser.parse(markdown), markdown) as Root).trim();
