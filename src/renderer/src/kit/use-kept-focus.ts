import { type RefObject, useEffect, useEffectEvent } from "react";

interface KeptFocusOptions {
  /** Also when the control is disabled: for places where that means that it is done, and not that it is at work. */
  whenDisabled?: boolean;
}

/**
 * A control that goes while it has the focus, because its work is done or its row has moved, would leave the keyboard
 * nowhere. The focus then goes to what `heirOf` picks for it, which should be nothing that is harmful to press.
 */
export function useKeptFocus(
  container: RefObject<HTMLElement | null>,
  heirOf: (gone: HTMLElement) => HTMLElement | null | undefined,
  { whenDisabled = false }: KeptFocusOptions = {},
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
      const focused = document.activeElement;
      // A disabled control loses the focus only when the next frame is drawn.
      const isDone = whenDisabled && owner?.matches(":disabled");
      if (owner && (isDone || !owner.isConnected) && (focused === owner || focused === document.body))
        handOn(owner);
      noteOwner();
    });
    noteOwner();
    observer.observe(element, {
      childList: true,
      subtree: true,
      ...(whenDisabled && { attributeFilter: ["disabled"] }),
    });
    document.addEventListener("focusin", noteOwner);
    return () => {
      observer.disconnect();
      document.removeEventListener("focusin", noteOwner);
    };
  }, [container, whenDisabled]);
}
