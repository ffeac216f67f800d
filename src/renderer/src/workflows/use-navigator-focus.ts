import { useKeptFocus } from "@renderer/kit/use-kept-focus";
import { useAppStore } from "@renderer/store/app-store";
import { requestComposerFocus } from "@renderer/store/interface/composer-focus";
import { isChatVisible } from "@renderer/store/interface/visibility";
import { type RefObject, useLayoutEffect, useRef } from "react";

function returnFocus(former: Element | null): void {
  const isLost = () => document.activeElement === document.body;
  if (isLost() && former instanceof HTMLElement) former.focus();
  // The first prompt of a chat moves the composer, and so replaces the box that it was typed in.
  if (isLost() && isChatVisible(useAppStore.getState())) requestComposerFocus();
}

/**
 * Each screen replaces the button that led to it, so the focus has to be handed on: to the way back when going in,
 * to where the user came from when going out, and back to its former owner when the panel closes.
 * `trail` holds the `data-place` of each entry that was opened, from the list inwards.
 */
export function useNavigatorFocus(panel: RefObject<HTMLElement | null>, trail: string[]): void {
  useLayoutEffect(() => {
    const former = document.activeElement;
    const own = panel.current;
    return () => {
      // A view that the panel covered can take the focus only once it shows again.
      if (own?.contains(document.activeElement)) queueMicrotask(() => returnFocus(former));
    };
  }, [panel]);

  // Never to Abort when Resume has gone: a second press would end the run for good.
  useKeptFocus(panel, () => panel.current?.querySelector<HTMLElement>("[data-back]") ?? panel.current);

  const previous = useRef<string[]>(null);
  useLayoutEffect(() => {
    const before = previous.current;
    previous.current = trail;
    if (!panel.current || before?.length === trail.length) return;
    const left = before?.[trail.length];
    const selector = left === undefined ? "[data-back]" : `[data-place="${CSS.escape(left)}"] button`;
    panel.current.querySelector(".scroll")?.scrollTo(0, 0);
    (panel.current.querySelector<HTMLElement>(selector) ?? panel.current).focus();
  });
}
