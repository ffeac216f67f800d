import { MONTH } from "@shared/util/day-number";
import { addressesIn } from "@shared/util/web-address";
import type { Definition, List, ListItem, Nodes, Parents, PhrasingContent, Root, Text } from "mdast";
import remarkGfm from "remark-gfm";
import type { PluggableList, Processor } from "unified";
import { writtenSigns } from "./written-signs";

const CODE = /`[^`]*`/g;
/**
 * As in "\d+", "\frac", "\\server\files" or "C:\files". In Markdown, a backslash stands before signs only, and none of a
 * paragraph with these is meant so.
 */
const OTHER_BACKSLASH =
  /(?<!\\)(?:\\\\)*\\[a-z\d]|(?<![^\s"'(])\\\\[\w.$-]+\\(?!\\)|(?<![\p{L}\p{N}])[a-z]:\\(?!\\)/iu;
const ITEM_NUMBER = /^\d+[.)]\s+/;
const ESCAPE = /\\([!-/:-@[-`{-~])/g;
/** A command that goes on in the next line. */
const JOINED_COMMAND = / \\\n(?:[ \t]+|[-|&])/;
/** Names such as `__init__`, and those in a path such as "src/_old_", with the sign before them. */
const NAME = /^(?:.?__[a-z\d]+(?:_[a-z\d]+)*__$|\/_)/s;

/** What holds for the words of a paragraph. */
type Words = { [About in "hasOtherBackslash" | "isCommand" | "isLink"]?: boolean };

const textNode = (value: string): Text => ({ type: "text", value });

/** Addresses as links, and the words between them. */
function withLinks({ value }: Text): PhrasingContent[] {
  let end = 0;
  const parts = addressesIn(value).flatMap(({ start, address }): PhrasingContent[] => {
    const before = textNode(value.slice(end, start));
    end = start + address.length;
    const url = address.replace(/^(?=www)/i, "http://");
    return [before, { type: "link", url, children: [textNode(address)] }];
  });
  return [...parts, textNode(value.slice(end))].filter((part) => part.type !== "text" || part.value);
}

/** What was taken apart at signs that mean nothing. */
const joined = (nodes: Nodes[]) =>
  nodes.reduce<Nodes[]>((all, node) => {
    const last = all.at(-1);
    if (last?.type === "text" && node.type === "text") last.value += node.value;
    else all.push({ ...node });
    return all;
  }, []);

/** Gives back to the tree what the text says and the parser took for something else, or for nothing. */
function restore(tree: Root, source: string): void {
  const definitions = new Map<string, Definition>();
  const referred = new Set<string>();
  const sourceOf = ({ position }: Nodes) =>
    position ? source.slice(position.start.offset, position.end.offset) : "";

  function findReferences(node: Nodes): void {
    if (node.type === "definition")
      definitions.set(node.identifier, definitions.get(node.identifier) ?? node);
    else if ("identifier" in node && node.type !== "footnoteDefinition") referred.add(node.identifier);
    if ("children" in node) node.children.forEach(findReferences);
  }

  /** A line with its number, which is none of a list, as in "1. May". */
  function dayLine(item: ListItem): ListItem["children"] {
    const own = sourceOf(item);
    const [number = own] = ITEM_NUMBER.exec(own) ?? [];
    const words = item.children[0]?.type === "paragraph" ? item.children[0].children : [];
    const text = joined([textNode(number), ...words]) as PhrasingContent[];
    return [{ type: "paragraph", children: text }, ...item.children.slice(words.length > 0 ? 1 : 0)];
  }

  /** Where they don't count on, each item has its own. */
  function keepNumbers({ start, children }: List): void {
    const numbers = children.map((item) => Number.parseInt(sourceOf(item), 10));
    const countsOn = numbers.every((number, index) => number === (start ?? 1) + index);
    if (countsOn || numbers.every((number) => number === 1)) return;
    for (const [index, item] of children.entries())
      item.data = { hProperties: { value: String(numbers[index]) } };
  }

  function restored(node: Nodes, words: Words): Nodes[] {
    if ("children" in node) restoreIn(node, words);
    const own = sourceOf(node);
    switch (node.type) {
      case "text": {
        const text = words.hasOtherBackslash ? own.replace(/[ \t]*\n[ \t>]*/g, "\n") : "";
        return [text.replace(ESCAPE, "$1") === node.value ? textNode(text) : node];
      }
      case "break":
        return words.isCommand && own.startsWith("\\") ? [textNode("\\"), node] : [node];
      case "strong":
      case "emphasis": {
        const signs = textNode(own.slice(0, node.type === "strong" ? 2 : 1));
        const before = source.charAt((node.position?.start.offset ?? 0) - 1);
        return NAME.test(before + own) ? [signs, ...node.children, signs] : [node];
      }
      case "link":
        return /^<mailto:|^<[^:]+>$/.test(own) ? [textNode("<"), node, textNode(">")] : [node];
      case "linkReference":
      case "imageReference": {
        const { url = "", title } = definitions.get(node.identifier) ?? {};
        // "[1]" is written so in other texts, too.
        if ("children" in node && /^\[\d+\]$/.test(own)) node.children = [textNode(own)];
        return [{ ...node, type: "children" in node ? "link" : "image", url, title } as Nodes];
      }
      case "heading": {
        // The end of a mail's text, or an item that has no words yet.
        const [end = ""] = /\n--?[ \t]*$/.exec(own) ?? [];
        if (!end) return [node];
        const last = node.children.at(-1);
        if (last?.type === "text") last.value = last.value.replace(/\\$/, "");
        return [{ type: "paragraph", children: [...node.children, textNode(end.trimEnd())] }];
      }
      case "definition":
      case "footnoteDefinition":
        if (!referred.has(node.identifier))
          return [{ type: "paragraph", children: withLinks(textNode(own)) }];
        return node.type === "definition" ? [] : [node];
      case "listItem": {
        const [inner, ...others] = node.children;
        const day =
          inner?.type === "list" && inner.ordered && inner.children.length === 1 && inner.children[0];
        // "15. 3. 2027" is no list within another.
        if (day && day.position?.start.line === node.position?.start.line)
          node.children = [...dayLine(day), ...others];
        return [node];
      }
      case "list":
        if (!node.ordered) return [node];
        if (node.children.every((item) => MONTH.test(sourceOf(item).replace(ITEM_NUMBER, ""))))
          return node.children.flatMap(dayLine);
        keepNumbers(node);
    }
    return [node];
  }

  function restoreIn(parent: Parents, around: Words = {}): void {
    const own = /^(?:paragraph|heading|tableCell)$/.test(parent.type) && sourceOf(parent).replace(CODE, "");
    const words: Words = own
      ? { hasOtherBackslash: OTHER_BACKSLASH.test(own), isCommand: JOINED_COMMAND.test(own) }
      : { ...around, isLink: around.isLink || parent.type.startsWith("link") };
    const nodes = joined(parent.children.flatMap((node) => restored(node, words)));
    const linked = nodes.flatMap((node) => (node.type === "text" && !words.isLink ? withLinks(node) : node));
    parent.children = linked as typeof parent.children;
  }

  findReferences(tree);
  restoreIn(tree);
}

function asWritten(this: Processor) {
  const data = this.data();
  data.micromarkExtensions = [...(data.micromarkExtensions ?? []), writtenSigns];
  // They look for addresses once more, take too much for one, and lose where the words beside it stood.
  for (const extension of data.fromMarkdownExtensions?.flat() ?? []) delete extension.transforms;
  return (tree: Root, file: object) => restore(tree, String(file));
}

/** For answers and pages. Much of what people write only looks like Markdown: "Kund*innen", "3~4 hours", "[Status]: done". */
export const MARKDOWN_PLUGINS: PluggableList = [[remarkGfm, { singleTilde: false }], asWritten];
