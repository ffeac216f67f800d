import { useRef } from "react";

/** The first field of a form, or its first button where it has none. */
export function firstControl(form: ParentNode): HTMLElement | null {
  const first = (selector: string) => form.querySelector<HTMLElement>(selector);
  return (
    first(":is(input, select, textarea):not(:disabled, [type=hidden])") ?? first("button:not(:disabled)")
  );
}

/**
 * Props for a popup: the first focus goes to its `data-autofocus` element, or into the form that is marked so, else to
 * the popup itself.
 * Never to just any button: a question can open while the user types, and the next Enter would answer it.
 */
export function useFirstFocus() {
  const ref = useRef<HTMLDivElement>(null);
  return {
    ref,
    /** Focuses by itself: the library would wait for the next frame, and what is typed until then would go astray. */
    initialFocus() {
      const popup = ref.current;
      if (!popup || popup.contains(document.activeElement)) return false;
      const marked = popup.querySelector<HTMLElement>("[data-autofocus]");
      const first = marked instanceof HTMLFormElement ? firstControl(marked) : marked;
      if (first) first.focus();
      else popup.focus({ preventScroll: true });
      return false;
    },
  };
}
