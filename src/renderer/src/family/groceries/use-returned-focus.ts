import { type RefObject, useLayoutEffect, useRef } from "react";

/**
 * Controls are disabled while something is under way, which takes the focus from them. Afterwards it goes back, or to
 * the element with this ref when there is nothing left to press.
 */
export function useReturnedFocus(busy: boolean): RefObject<HTMLDivElement | null> {
  const home = useRef<HTMLDivElement>(null);
  const owner = useRef<Element | null>(null);

  useLayoutEffect(() => {
    const focused = document.activeElement;
    if (busy) {
      owner.current = home.current?.contains(focused) ? focused : null;
      return;
    }
    const held = owner.current;
    owner.current = null;
    if (!(held instanceof HTMLElement) || (focused !== held && focused !== document.body)) return;
    const canTakeIt = held.isConnected && !held.matches(":disabled");
    (canTakeIt ? held : home.current)?.focus({ preventScroll: true });
  }, [busy]);

  return home;
}
