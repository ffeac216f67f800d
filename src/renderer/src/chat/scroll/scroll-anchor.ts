/*
 * Turns the scroll position of a container into an anchor and back. captureAnchor prefers the
 * bottom, then an element in view, then the bare distance from the end. restoreAnchor goes by the
 * element if it is there and by distance otherwise.
 */
import { partsFrom, reachingBelow } from "../list/parts-in-view";

/**
 * In pixels. A reader this close to the end counts as being there.
 */
export const AT_BOTTOM_THRESHOLD = 48;

/** A reading position. It names a message, so that it holds when others change their height. */
export type ScrollAnchor =
  | { kind: "bottom" }
  | { kind: "body"; id: string; viewportOffset: number; distanceFromBottom: number }
  | { kind: "fromBottom"; distanceFromBottom: number };

function remainingDistance({ scrollHeight, clientHeight, scrollTop }: Element): number {
  return scrollHeight - clientHeight - scrollTop;
}

export function isAtBottom(container: Element): boolean {
  return remainingDistance(container) <= AT_BOTTOM_THRESHOLD;
}

function firstAnchorBelow(container: Element, edge: number): Element | undefined {
  for (const part of partsFrom(container, edge)) {
    // Parts that aren't drawn are passed over, so the anchor may come from a later part.
    if (part.matches("[data-part=undrawn]")) continue;
    const [anchor] = reachingBelow(part.querySelectorAll("[data-scroll-anchor]"), edge);
    if (anchor) return anchor;
  }
  return undefined;
}

/** How far below the container's upper edge an element begins. */
export function offsetIn(container: Element, element: Element): number {
  return element.getBoundingClientRect().top - container.getBoundingClientRect().top;
}

export function captureAnchor(container: Element): ScrollAnchor {
  if (isAtBottom(container)) return { kind: "bottom" };
  const distanceFromBottom = remainingDistance(container);
  const element = firstAnchorBelow(container, container.getBoundingClientRect().top);
  const id = element?.getAttribute("data-scroll-anchor");
  if (!element || !id) return { kind: "fromBottom", distanceFromBottom };
  // Both measures are kept: the offset for when the element is found again, the distance for when
  // it isn't.
  return { kind: "body", id, viewportOffset: offsetIn(container, element), distanceFromBottom };
}

export function restoreAnchor(container: Element, anchor: ScrollAnchor): void {
  const element =
    anchor.kind === "body" && container.querySelector(`[data-scroll-anchor="${CSS.escape(anchor.id)}"]`);
  if (element) {
    // If the element stood at 40 and now stands at 100, the container scrolls 60 further, which
    // brings it back to 40.
    container.scrollTop += offsetIn(container, element) - anchor.viewportOffset;
  } else if (anchor.kind === "bottom") {
    // More than can be scrolled; the browser stops at the end.
    container.scrollTop = container.scrollHeight;
  } else {
    // Also reached by a "body" anchor whose element isn't on the page.
    container.scrollTop = container.scrollHeight - container.clientHeight - anchor.distanceFromBottom;
  }
}
