import { markdownToHTML } from "@blocknote/core";
import { isPageLink, originalMarks } from "./markdown-markup";

const QUOTED = new Set(["BLOCKQUOTE", "OL", "PRE", "TABLE", "UL"]);

/** The block with others that stand indented below it. */
function withChildren(block: Element, children: Node[]): Element {
  const holder = block.ownerDocument.createElement("div");
  const group = block.ownerDocument.createElement("div");
  group.dataset.nodeType = "blockGroup";
  group.append(...children);
  holder.append(block, group);
  return holder;
}

/** A quote of a page holds nothing but text; whatever else it has goes below that. */
function divideQuote(quote: Element) {
  const parts: { text: Node[]; others: Node[] }[] = [];
  for (const node of quote.childNodes) {
    const isOther = QUOTED.has(node.nodeName);
    const last = parts.at(-1);
    if (!last || (!isOther && last.others.length > 0)) parts.push({ text: [], others: [] });
    parts.at(-1)?.[isOther ? "others" : "text"].push(node);
  }
  if (parts.every(({ others }) => others.length === 0)) return;
  const divided = parts.map(({ text, others }) => {
    const own = quote.cloneNode() as Element;
    own.append(...text);
    return others.length > 0 ? withChildren(own, others) : own;
  });
  quote.replaceWith(...divided);
}

/** The reader would begin it with 1 if its first item has a list of its own. */
function keepStart(list: Element) {
  const item = list.firstElementChild;
  const inner = item?.querySelector(":scope > ol, :scope > ul");
  if (!item || !inner) return;
  const children = Array.from(item.childNodes);
  const holder = withChildren(item, children.slice(children.indexOf(inner)));
  holder.setAttribute("start", list.getAttribute("start") ?? "");
  list.prepend(holder);
}

/**
 * A link of a page has words and an address. A title follows it, and so does a picture that it surrounded. One that a
 * page can't have stays as it was written.
 */
function completeLink(link: HTMLAnchorElement) {
  const address = (link.getAttribute("href") ?? "").replace(/\\([!-/:-@[-`{-~])/g, "$1");
  link.setAttribute("href", address);
  if (link.nextSibling?.nodeName === "A") link.after(" ");
  if (link.title) link.after(` (${link.title})`);
  if (!link.textContent?.trim()) link.textContent = address;
  if (!isPageLink(address)) link.replaceWith("[", ...link.childNodes, `](${address})`);
}

/** The editor would make a table as wide or as high as any cell claims to be. */
function limitSpan(cell: Element) {
  for (const span of ["colspan", "rowspan"]) {
    if (!/^\d{1,2}$/.test(cell.getAttribute(span) ?? "")) cell.removeAttribute(span);
  }
}

/** What the editor reads of a Markdown text, arranged so that it takes in all of it. */
export function markdownHtml(text: string): string {
  const html = originalMarks(markdownToHTML(text).replaceAll("<br>\n", "<br>"));
  // Nothing in such a document runs or is loaded.
  const { body } = new DOMParser().parseFromString(html, "text/html");
  for (const link of body.querySelectorAll("a")) completeLink(link);
  for (const quote of body.querySelectorAll("blockquote")) divideQuote(quote);
  for (const list of body.querySelectorAll("ol[start]")) keepStart(list);
  for (const cell of body.querySelectorAll("td, th")) limitSpan(cell);
  for (const aligned of body.querySelectorAll<HTMLElement>("[align]")) {
    aligned.style.textAlign = aligned.getAttribute("align") ?? "";
  }
  return body.innerHTML;
}
