import { type RefObject, useEffect, useEffectEvent, useState } from "react";
import { flushSync } from "react-dom";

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
 * For a dialog with `returnsFocus={false}`: when it goes while `mayReturn`, what opened it has the focus again, or the
 * fallback if that is gone too.
 */
export function useFocusAfterDialog(
  mayReturn: () => boolean,
  fallback?: RefObject<HTMLElement | null>,
): void {
  const [opener] = useState(() => document.activeElement);
  const giveBack = useEffectEvent(() => {
    if (!mayReturn()) return;
    const isThere = opener instanceof HTMLElement && opener.isConnected && opener !== document.body;
    (isThere ? opener : fallback?.current)?.focus({ preventScroll: true });
  });
  useEffect(() => () => giveBack(), []);
}
