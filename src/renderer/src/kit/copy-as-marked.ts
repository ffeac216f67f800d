import { markedRange } from "@renderer/util/marked-range";
import type { Unsubscribe } from "@shared/util/emitter";
import "./copied.css";

/** Whether a selection leads into a `<details>`, or out of one. */
function crossesFold({ startContainer, endContainer }: Range): boolean {
  const folds = Array.from(document.querySelectorAll("details"));
  return folds.some((fold) => fold.contains(startContainer) !== fold.contains(endContainer));
}

/** What is marked, with the words of each `<details>` in its place. */
function copyOf(range: Range): HTMLElement {
  // Its radio buttons are a group of their own there, and leave the real ones as they are.
  const copy = document.createElement("form");
  copy.append(range.cloneContents());
  for (const fold of copy.querySelectorAll("details")) {
    const seen = Array.from(fold.childNodes).filter(({ nodeName }) => fold.open || nodeName === "SUMMARY");
    fold.replaceWith(...seen);
  }
  return copy;
}

/** Black on nothing, or "still" without any colour that fades in. Not all of the window: that would take long. */
function paint(marked: Element, look: "paper" | "still" | null): void {
  for (let part: Element | null = marked; part; part = part.parentElement)
    if (look) part.setAttribute("data-copying", part === marked ? `marked ${look}` : look);
    else part.removeAttribute("data-copying");
}

function onCopy({ defaultPrevented }: ClipboardEvent): void {
  const selection = getSelection();
  // Editors and fields copy by themselves, and no colours.
  if (defaultPrevented || !selection || selection.isCollapsed) return;
  const { anchorNode, anchorOffset, focusNode, focusOffset } = selection;
  const range = markedRange(selection);
  const { commonAncestorContainer: around, startContainer, startOffset, endContainer, endOffset } = range;
  const copy = crossesFold(range) ? copyOf(range) : null;
  if (copy) {
    around.appendChild(copy);
    selection.selectAllChildren(copy);
  } else selection.setBaseAndExtent(startContainer, startOffset, endContainer, endOffset);
  const marked = copy ?? (around instanceof Element ? around : around.parentElement);
  if (marked) paint(marked, "paper");

  // By then the browser has copied, and has drawn nothing yet.
  requestAnimationFrame(() => {
    if (marked) {
      paint(marked, "still");
      marked.getBoundingClientRect();
      paint(marked, null);
    }
    copy?.remove();
    if (anchorNode && focusNode) selection.setBaseAndExtent(anchorNode, anchorOffset, focusNode, focusOffset);
  });
}

/**
 * The browser copies words with the colours that they have at that moment: those of a dark window would stand in a letter as
 * white words on black bars. And of a selection that ends in a `<details>` in which it didn't begin, it makes HTML with all that
 * the window holds below.
 */
export function copyAsMarked(): Unsubscribe {
  document.addEventListener("copy", onCopy);
  return () => document.removeEventListener("copy", onCopy);
}
