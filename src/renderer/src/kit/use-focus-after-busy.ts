import { type RefObject, useEffect, useRef } from "react";

/** A control that is disabled while busy drops the focus. Afterwards, the element with this ref picks it up. */
export function useFocusAfterBusy<Target extends HTMLElement>(busy: boolean): RefObject<Target | null> {
  const ref = useRef<Target>(null);
  const wasBusy = useRef(false);

  useEffect(() => {
    if (wasBusy.current && !busy) ref.current?.focus();
    wasBusy.current = busy;
  }, [busy]);

  return ref;
}
