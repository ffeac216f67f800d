import { useRef } from "react";

/**
 * Props for a popup: the first focus goes to its `data-autofocus` element, else to the popup itself.
 * Never to just any button: a question can open while the user types, and the next Enter would answer it.
 */
export function useFirstFocus() {
  const ref = useRef<HTMLDivElement>(null);
  return {
    ref,
    initialFocus: () => ref.current?.querySelector<HTMLElement>("[data-autofocus]") ?? ref.current,
  };
}
