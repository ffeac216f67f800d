import { useCopilotStore } from "@renderer/content/copilot-store";
import { type KeyboardEvent, type RefObject, useLayoutEffect } from "react";

const FOCUSABLE = ":is(button, textarea, input, summary, [tabindex='0']):not(:disabled)";

/**
 * Opening focuses the field, or else the first button, and so does asking for her once more. Closing gives the focus back,
 * unless the user took it elsewhere.
 */
export function usePanelFocus(
  open: boolean,
  panel: RefObject<HTMLElement | null>,
  field: RefObject<HTMLElement | null>,
): void {
  useLayoutEffect(() => {
    if (!open) return;
    let before: Element | null = null;
    function enter() {
      const { activeElement } = document;
      if (!panel.current?.contains(activeElement)) before = activeElement;
      (field.current ?? panel.current?.querySelector("button"))?.focus();
    }
    enter();
    const stop = useCopilotStore.subscribe(({ asked }, last) => asked !== last.asked && enter());

    return () => {
      stop();
      requestAnimationFrame(() => {
        if (document.activeElement !== document.body) return;
        const isThere = before !== document.body && before?.isConnected;
        const place = isThere ? before : document.querySelector("[data-assistant-launcher]");
        if (place instanceof HTMLElement) place.focus();
      });
    };
  }, [open, panel, field]);
}

/** The Tab key goes around in the panel. */
export function keepFocusInside(event: KeyboardEvent<HTMLElement>): void {
  const { key, shiftKey, currentTarget, target } = event;
  // A dialog opened from here keeps the focus itself.
  if (key !== "Tab" || !currentTarget.contains(target as Node)) return;
  const all = [...currentTarget.querySelectorAll<HTMLElement>(FOCUSABLE)].filter((each) =>
    each.checkVisibility(),
  );
  const [from, to] = shiftKey ? [all.at(0), all.at(-1)] : [all.at(-1), all.at(0)];
  if (target !== from) return;
  event.preventDefault();
  to?.focus();
}
