import { type RefObject, useEffect, useLayoutEffect, useRef } from "react";

const hasNoFocus = () => document.activeElement === document.body;

/** What runs locks the buttons, and so takes the focus from the one that was pressed. Afterwards it has it again. */
export function useReturnedFocus(busy: boolean): void {
  const pressed = useRef<Element>(null);
  useLayoutEffect(() => {
    if (busy) pressed.current = document.activeElement;
    else if (hasNoFocus() && pressed.current instanceof HTMLElement) pressed.current.focus();
  }, [busy]);
}

/** For the title of what has replaced the pressed button: the keyboard goes on from there. */
export function useFocusIfLost<Target extends HTMLElement>(): RefObject<Target | null> {
  const ref = useRef<Target>(null);
  useEffect(() => {
    if (hasNoFocus()) ref.current?.focus({ preventScroll: true });
  }, []);
  return ref;
}
