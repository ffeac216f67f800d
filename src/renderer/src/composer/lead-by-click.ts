const CONTROLS = "button, a, summary";
const SCROLL_KEYS = ["ArrowUp", "ArrowDown", "PageUp", "PageDown", "Home", "End", " "];

let usesInputMethod = false;

/**
 * An input method, as for Chinese, works only in a field, and begins too late for a letter that leads there. So whoever has
 * used one is led there by a click on something without a use for keys. Those that scroll still go to what was clicked.
 */
export function leadByClick(lead: (event: MouseEvent) => boolean, signal: AbortSignal): void {
  let clicked: HTMLElement | null = null;
  const first = { signal, capture: true };

  function onComposition() {
    usesInputMethod = true;
  }
  function onClick(event: MouseEvent) {
    const focused = document.activeElement;
    const isMarking = !getSelection()?.isCollapsed;
    if (!usesInputMethod || isMarking || !(focused instanceof HTMLElement)) return;
    if (!focused.matches(CONTROLS) && lead(event)) clicked = focused;
  }
  function onKey(event: KeyboardEvent) {
    const place = clicked;
    clicked = null;
    if (!place || !SCROLL_KEYS.includes(event.key)) return;
    event.stopImmediatePropagation();
    if (event.target instanceof HTMLElement) event.target.blur();
    place.focus({ preventScroll: true });
    if (!place.dispatchEvent(new KeyboardEvent(event.type, event))) event.preventDefault();
  }
  window.addEventListener("compositionstart", onComposition, first);
  window.addEventListener("click", onClick, { signal });
  window.addEventListener("keydown", onKey, first);
}
