import { partByLook } from "./part-by-look";

const LINES = "p, div, details, ul, ol, li, h1, h2, h3, h4, h5, h6, blockquote";
const HAS_LINE_ENDS = /white-space(-collapse)?:\s*(pre|break-spaces)/;
const LINE_TAG = `</?(?:${LINES.replaceAll(", ", "|")}|table|tbody|thead|tr|td|th)\\b[^>]*>`;
/** A tag, with the blanks behind one that ends the line by itself, or else the end of a line within words. */
const TAG_OR_END = new RegExp(`(${LINE_TAG}\\s*|<[^>]*>)|\\n(?!\\s{0,9}${LINE_TAG})`, "g");

/** What stood in another part, such as a list that a page can't hold, with the look of its words. */
export function plainPart(former: Element, name = "div"): HTMLElement {
  const part = document.createElement(name);
  part.setAttribute("style", former.getAttribute("style") ?? "");
  part.append(...former.childNodes);
  return part;
}

/** Mails are laid out in tables of tables. A single cell is no table either, but words to write on from. */
function keepTable(table: Element): void {
  const cells = Array.from(table.querySelectorAll(":scope > * > tr > *"));
  if (cells.length === 1 || table.querySelector("table"))
    table.replaceWith(...cells.map((cell) => plainPart(cell)));
}

/** A cell has no lists, and those of a page count on. There, the numbers are words. */
function keepNumbers(list: HTMLOListElement, isInCell: boolean): void {
  const items = Array.from(list.querySelectorAll<HTMLLIElement>(":scope > li"));
  if (!items.some((item) => item.value) && !(isInCell && items.length > 1)) return;
  for (const [index, item] of items.entries())
    (item.querySelector(":scope > p") ?? item).prepend(`${item.value || list.start + index}. `);
  list.replaceWith(...items.map((item) => plainPart(item)));
}

/** Cells and quotes have a line for each paragraph. Without an end between them, their words would run together. */
function keepLines(part: Element): void {
  for (const line of part.querySelectorAll(LINES))
    line.replaceWith(document.createElement("br"), ...line.childNodes, document.createElement("br"));
  part.innerHTML = part.innerHTML
    .trim()
    .replace(/(?:\s*<br[^>]*>\s*)+/g, "<br>")
    .replace(/^<br>|<br>$/g, "");
}

/** Lines of code may be parts of it, as their colours are, and the editor would join them. */
function keepCode(code: Element): void {
  for (const end of code.querySelectorAll("br")) end.replaceWith("\n");
  for (const line of code.querySelectorAll("div:not(:has(div))"))
    if (!line.textContent?.endsWith("\n")) line.append("\n");
  code.textContent = code.textContent?.replace(/\n$/, "") ?? "";
}

/** Brings what a page can't hold, or would read otherwise, into a form that keeps its words apart. */
export function adaptMarkup(body: HTMLElement, isInCell: boolean): void {
  // A browser copies all that could be chosen there, seen or not.
  for (const choice of body.querySelectorAll("select")) choice.remove();
  // Coloured code among other parts of a page. The text of a mail can be preformatted as well.
  for (const block of body.querySelectorAll("pre:not(:has(code))"))
    block.outerHTML = block.querySelector(":scope > span")
      ? `<pre><code>${block.innerHTML}</code></pre>`
      : `<div style="white-space: pre">${block.innerHTML}</div>`;
  body.querySelectorAll("pre > code").forEach(keepCode);
  // Where line ends count, as in notes, the editor would join the lines.
  for (const part of body.querySelectorAll("[style*=white-space]:not(pre, :has(pre))"))
    if (HAS_LINE_ENDS.test(part.getAttribute("style") ?? ""))
      part.innerHTML = part.innerHTML.replace(TAG_OR_END, (_end, tag) => tag ?? "<br>");
  // A quote of a page has no lists or tables. Those of a mail matter more than that it was quoted.
  for (const quote of body.querySelectorAll("blockquote:has(li, pre, table)"))
    quote.replaceWith(plainPart(quote));
  for (const item of body.querySelectorAll("li[role=checkbox]")) {
    const box = document.createElement("input");
    box.type = "checkbox";
    box.toggleAttribute("checked", item.getAttribute("aria-checked") === "true");
    item.prepend(box);
  }
  // A browser copies how bold a head looks, and other programs would get it with stars.
  for (const head of body.querySelectorAll<HTMLElement>("th, h1, h2, h3, h4, h5, h6"))
    head.style.fontWeight = "";
  for (const link of body.querySelectorAll<HTMLElement>("a, a *"))
    link.style.textDecoration = link.style.textDecoration.replace("underline", "");
  partByLook(body);
  body.querySelectorAll("table").forEach(keepTable);
  for (const list of body.querySelectorAll("ol")) keepNumbers(list, isInCell || !!list.closest("td, th"));
  body.querySelectorAll("td, th, blockquote").forEach(keepLines);
  // Words that follow a plain part would run into it.
  for (const part of body.querySelectorAll(`div:not(:has(${LINES}, pre, table))`)) {
    if (!part.textContent?.trim()) continue;
    if (part.lastChild?.nodeName === "BR") part.lastChild.remove();
    part.replaceWith(plainPart(part, "p"));
  }
}
