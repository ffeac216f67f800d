import { DOUBLE_PRESS_MS } from "./second-click";

/**
 * For a field that has just got the focus from a click or a key elsewhere, and says what nobody has typed, or an amount: it
 * is selected as after Tab, so that the first key replaces that. Enter, and the blank that no name or amount begins with,
 * were meant for what led there, if they come first and until then.
 */
export function typeAnew(field: HTMLInputElement, pressedAgainUntil = performance.now() + DOUBLE_PRESS_MS) {
  const untouched = new AbortController();
  const { signal } = untouched;
  const stop = () => untouched.abort();

  function select() {
    if (!signal.aborted && field === document.activeElement) field.select();
  }

  function onKey(event: KeyboardEvent) {
    const isPress = event.key === "Enter" || (event.key === " " && ["text", "number"].includes(field.type));
    if (isPress && performance.now() < pressedAgainUntil) {
      event.preventDefault();
      return;
    }
    // On a busy machine, the first key can come before the task.
    select();
    stop();
  }

  // Selected within the click, on Linux it would be what the middle button pastes.
  setTimeout(select);
  field.addEventListener("keydown", onKey, { signal });
  field.addEventListener("input", stop, { signal });
  field.addEventListener("blur", stop, { signal });
  // The rest of a double click, which is kept back, touches nothing.
  field.addEventListener("mousedown", (event) => event.defaultPrevented || stop(), { signal });
}
