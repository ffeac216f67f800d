import { type RefObject, useEffect, useEffectEvent, useState } from "react";
import { flushSync } from "react-dom";
import { focusedPlaces, heirAmong } from "./use-returned-focus";

export function isInDialog(target: EventTarget | null): boolean {
  return target instanceof Element && target.closest('[aria-modal="true"]') !== null;
}

/** For what asks for the focus by itself: a question that has opened meanwhile keeps it. */
export function focusUnlessInDialog(control: { focus(): void } | null): void {
  if (!isInDialog(document.activeElement)) control?.focus();
}

/** The closing dialog gives the focus back first, so that an action can then move it elsewhere. */
export function closeAnd(close: () => void, action: () => unknown): void {
  flushSync(close);
  queueMicrotask(action);
}

/**
 * For a dialog with `returnsFocus={false}`: when it goes while `mayReturn`, what opened it has the focus again. If that
 * is gone, as its work is done, the fallback has it, or what is left beside it in the view.
 */
export function useFocusAfterDialog(
  mayReturn: () => boolean,
  fallback?: RefObject<HTMLElement | null>,
): void {
  const [places] = useState(() => focusedPlaces(document.querySelector("main")));
  const giveBack = useEffectEvent(() => {
    if (!mayReturn()) return;
    const [opener] = places;
    const heir = opener?.isConnected ? opener : (fallback?.current ?? heirAmong(places));
    heir?.focus({ preventScroll: true });
  });
  useEffect(() => () => giveBack(), []);
}
