/** What can't be told from its parts alone. */
const WHOLES = "ul, ol, blockquote, table, thead, tbody, tr";
/** What nobody can mark, such as the numbers of lines. */
const UNMARKED = ".select-none, .button";

/** What is marked. The first item of a check list keeps its box, though the marking begins behind it. */
export function markedRange(selection: Selection): Range {
  const range = selection.getRangeAt(0).cloneRange();
  const item = range.startContainer.parentElement?.closest("li");
  const box = item?.querySelector("[type=checkbox]");
  if (!box || item?.contains(range.endContainer)) return range;
  const before = new Range();
  before.setStartBefore(box);
  if (before.comparePoint(range.startContainer, range.startOffset) < 0) return range;
  before.setEnd(range.startContainer, range.startOffset);
  if (!before.toString().trim()) range.setStartBefore(box);
  return range;
}

/** Whether an item is marked from its own words to those of an item below it. */
const isMarkedItem = (whole: Element, marked: Element) =>
  whole.matches("li") && marked.querySelector("li") && !/^[OU]L$/.test(`${marked.firstChild?.nodeName}`);

/** What is marked, with its lists, links and tables. Within one text in a fence there are none. */
export function markedMarkup(): string {
  const selection = getSelection();
  if (!selection || selection.isCollapsed) return "";
  const range = markedRange(selection);
  const { commonAncestorContainer: around } = range;
  let whole = around instanceof Element ? around : around.parentElement;
  if (whole?.closest("pre")) return "";
  const markup = document.createElement("div");
  markup.append(range.cloneContents());
  for (; whole && (whole.matches(WHOLES) || isMarkedItem(whole, markup)); whole = whole.parentElement) {
    const copy = whole.cloneNode() as Element;
    copy.append(...markup.childNodes);
    markup.append(copy);
  }
  for (const part of markup.querySelectorAll(UNMARKED)) part.remove();
  return markup.innerHTML;
}
