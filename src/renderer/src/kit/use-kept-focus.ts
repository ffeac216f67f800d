import { type RefObject, useEffect, useEffectEvent } from "react";

/**
 * A control that goes while it has the focus, because its work is done or its row has moved, would leave the keyboard
 * nowhere. The focus then goes to what `heirOf` picks for it, which should be nothing that is harmful to press.
 */
export function useKeptFocus(
  container: RefObject<HTMLElement | null>,
  heirOf: (gone: HTMLElement) => HTMLElement | null | undefined,
): void {
  const handOn = useEffectEvent((gone: HTMLElement) => heirOf(gone)?.focus({ preventScroll: true }));
  useEffect(() => {
    const element = container.current;
    if (!element) return;
    let owner: HTMLElement | null = null;
    function noteOwner() {
      const focused = document.activeElement;
      owner = focused instanceof HTMLElement && element?.contains(focused) ? focused : null;
    }
    const observer = new MutationObserver(() => {
      if (owner && !owner.isConnected && document.activeElement === document.body) handOn(owner);
      noteOwner();
    });
    noteOwner();
    observer.observe(element, { childList: true, subtree: true });
    document.addEventListener("focusin", noteOwner);
    return () => {
      observer.disconnect();
      document.removeEventListener("focusin", noteOwner);
    };
  }, [container]);
}
