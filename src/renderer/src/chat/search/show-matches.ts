import { drawAround, drawInView } from "../list/lazy-drawing";

const HIGHLIGHT_ALL = "oru-search";
const HIGHLIGHT_CURRENT = "oru-search-current";
/** A single letter matches a long conversation endlessly; only so many around the current match are marked. */
const MAX_MARKS = 4000;

function highlightsSupported(): boolean {
  return typeof Highlight !== "undefined" && "highlights" in CSS;
}

/** Returns its undo. */
export function markMatches(matches: StaticRange[], current: number): (() => void) | undefined {
  const match = matches[current];
  if (!match || !highlightsSupported()) return undefined;
  const first = Math.max(0, current - MAX_MARKS / 2);
  CSS.highlights.set(HIGHLIGHT_ALL, new Highlight(...matches.slice(first, first + MAX_MARKS)));
  CSS.highlights.set(HIGHLIGHT_CURRENT, new Highlight(match));
  return () => {
    CSS.highlights.delete(HIGHLIGHT_ALL);
    CSS.highlights.delete(HIGHLIGHT_CURRENT);
  };
}

function boxOf({ startContainer: node, startOffset, endOffset }: StaticRange): DOMRect | undefined {
  if (!node.isConnected || endOffset > (node.nodeValue?.length ?? 0)) return undefined;
  const range = new Range();
  range.setStart(node, startOffset);
  range.setEnd(node, endOffset);
  return range.getBoundingClientRect();
}

/** True when the list had to move. What lies under the composer or the top fade is not in view. */
function centre(container: Element, match: StaticRange): boolean {
  const box = boxOf(match);
  const view = container.getBoundingClientRect();
  const { scrollPaddingTop, scrollPaddingBottom } = getComputedStyle(container);
  const top = view.top + Number.parseFloat(scrollPaddingTop);
  const bottom = view.bottom - Number.parseFloat(scrollPaddingBottom);
  if (!box || (box.top >= top && box.bottom <= bottom)) return false;
  container.scrollTop += box.top - view.top - container.clientHeight / 2 + box.height / 2;
  return true;
}

function scrollSideways(match: StaticRange): void {
  const code = match.startContainer.parentElement?.closest("pre");
  const box = boxOf(match);
  if (!code || !box) return;
  const { left, right, width } = code.getBoundingClientRect();
  if (box.left < left || box.right > right) code.scrollLeft += box.left - left - width / 2;
}

export function scrollToMatch(container: Element, match: StaticRange): void {
  drawAround(container, match.startContainer);
  scrollSideways(match);
  if (!centre(container, match)) return;
  // What comes into view around the match takes its true height only now.
  requestAnimationFrame(() => {
    drawInView(container);
    centre(container, match);
  });
}
