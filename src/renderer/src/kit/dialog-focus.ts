export function isInDialog(target: EventTarget | null): boolean {
  return target instanceof Element && target.closest('[aria-modal="true"]') !== null;
}

/** For what asks for the focus by itself: a question that has opened meanwhile keeps it. */
export function focusUnlessInDialog(control: { focus(): void } | null): void {
  if (!isInDialog(document.activeElement)) control?.focus();
}
