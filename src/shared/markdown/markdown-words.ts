import { type InlineItem, isSafeHref } from "@shared/content/page-document";
import { parseReferenceURL } from "@shared/content/reference-links";
import { shownInline } from "@shared/content/workspace-references";
import type { Nodes, PhrasingContent } from "mdast";

export type TextItem = Extract<InlineItem, { type: "text" }>;
type Styles = TextItem["styles"];

/** By the types of the tree's nodes and the names of tags. */
const STYLES = new Map(
  Object.entries({
    ...{ b: "bold", strong: "bold", i: "italic", em: "italic", emphasis: "italic", u: "underline" },
    ...{ s: "strike", del: "strike", strike: "strike", delete: "strike", code: "code" },
  }),
);
const TAG = /^<([a-z]+)(?:\s[^>]*?\bhref\s*=\s*["']?([^\s"'>]*))?[^>]*>$/i;

export const textItem = (text: string, styles: Styles = {}): TextItem => ({ type: "text", text, styles });

export const isPageLink = (href: string) => isSafeHref(href) || parseReferenceURL(href) !== null;

/** A link, or the reference that its address stands for. That has no words where the address is all there is. */
export function linkItem(href: string, content: TextItem[]): InlineItem {
  const reference = parseReferenceURL(href);
  if (!reference) return { type: "link", href, content };
  const words = content.map(({ text }) => text).join("");
  return { type: "reference", props: shownInline(reference, words === href ? "" : words) };
}

/** A link of a page has words and an address. A title follows it, and so does a picture that it surrounded. */
function linkItems(words: InlineItem[], url: string, title?: string | null): InlineItem[] {
  const texts = words.filter((item) => item.type === "text");
  return [
    linkItem(url, texts.some(({ text }) => text.trim()) ? texts : [textItem(url)]),
    ...words.filter(({ type }) => type !== "text").flatMap((item) => [textItem(" "), item]),
    ...(title ? [textItem(` (${title})`)] : []),
  ];
}

/** Reads the words of a paragraph. What a page can't hold stays as it was written. */
export function createWordReader(sourceOf: (node: Nodes) => string, lineEnd: string) {
  function itemsOf(node: PhrasingContent, styles: Styles): InlineItem[] {
    if (node.type === "text")
      return [textItem(node.value.replace(/\n(?!\d{1,9}[.)][ \t])/g, lineEnd), styles)];
    if (node.type === "inlineCode") return [textItem(node.value, { ...styles, code: true })];
    if (node.type === "break" || ("value" in node && /^<br[\s/]*>$/i.test(node.value)))
      return [textItem("\n", styles)];
    const style = STYLES.get(node.type);
    const words =
      "children" in node ? read(node.children, style ? { ...styles, [style]: true } : styles) : [];
    // By itself, the address of a mail is no link.
    const isMail = "url" in node && node.url.startsWith("mailto:") && !sourceOf(node).startsWith("[");
    if (style || isMail) return words;
    if (!("url" in node) || !isPageLink(node.url)) return [textItem(sourceOf(node), styles)];
    return linkItems("alt" in node ? [textItem(node.alt ?? "", styles)] : words, node.url, node.title);
  }

  function read(nodes: PhrasingContent[], styles: Styles = {}): InlineItem[] {
    let next = 0;
    return nodes.flatMap((node, at) => {
      if (at < next) return [];
      const [, tag = "", url = ""] = (node.type === "html" && TAG.exec(node.value)) || [];
      const style = STYLES.get(tag.toLowerCase());
      const isLink = /^a$/i.test(tag) && url && isPageLink(url);
      const closes = (other: PhrasingContent) =>
        other.type === "html" && other.value.toLowerCase() === `</${tag.toLowerCase()}>`;
      const length = style || isLink ? nodes.slice(at).findIndex(closes) : -1;
      if (length < 0) return itemsOf(node, styles);
      next = at + length + 1;
      const words = read(nodes.slice(at + 1, next - 1), style ? { ...styles, [style]: true } : styles);
      return isLink ? linkItems(words, url) : words;
    });
  }
  return read;
}
