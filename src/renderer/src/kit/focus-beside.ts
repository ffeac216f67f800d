import type { MouseEvent } from "react";

/**
 * From a row that is about to be removed, the keyboard goes on to the one beside it, which takes the focus itself: there a
 * key that scrolls changes nothing.
 */
export function focusBeside({ currentTarget }: MouseEvent): void {
  const row = currentTarget.closest("tr, li");
  const neighbour = row?.nextElementSibling ?? row?.previousElementSibling;
  if (neighbour instanceof HTMLElement) neighbour.focus({ preventScroll: true });
}
