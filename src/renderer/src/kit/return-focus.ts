/**
 * A control that is disabled while its work runs drops the focus. It gets it back once it can be used again, unless the
 * user has gone elsewhere meanwhile.
 */
export function returnFocusAfterWork(): () => void {
  let owner: HTMLElement | null = null;

  function noteOwner({ target }: FocusEvent) {
    owner = target instanceof HTMLElement ? target : null;
  }
  function noteLeft() {
    // It stays the active element while only the window loses the focus.
    if (document.activeElement !== owner && !owner?.matches(":disabled")) owner = null;
  }
  function notePress({ target }: PointerEvent) {
    if (target instanceof Node && !owner?.contains(target)) owner = null;
  }

  const observer = new MutationObserver(() => {
    if (owner?.isConnected && !owner.matches(":disabled") && document.activeElement === document.body)
      owner.focus({ preventScroll: true });
  });
  observer.observe(document.body, { subtree: true, attributeFilter: ["disabled"] });
  document.addEventListener("focusin", noteOwner);
  document.addEventListener("focusout", noteLeft);
  document.addEventListener("pointerdown", notePress, true);
  return () => {
    observer.disconnect();
    document.removeEventListener("focusin", noteOwner);
    document.removeEventListener("focusout", noteLeft);
    document.removeEventListener("pointerdown", notePress, true);
  };
}
