/** So soon after a press has led somewhere, the next one is the second of two that were meant for the same thing. */
export const DOUBLE_PRESS_MS = 500;

/**
 * For `onClickCapture`, where the same button stands for something else after the first click, such as the next step. The
 * second one of a double click was not meant for that.
 */
export function ignoreSecondClick(
  event: Pick<MouseEvent, "detail" | "preventDefault" | "stopPropagation">,
): void {
  if (event.detail <= 1) return;
  event.preventDefault();
  event.stopPropagation();
}

/** Two quick presses of a key are closer together than two clicks. */
const SECOND_KEY_MS = 300;

/**
 * For a form that was sent by a key at this time and has closed: the second one of two quick presses of Enter, or the rest
 * of a held one, was meant for the form too, and doesn't press what opened it.
 */
export function ignoreSecondEnter(sentAt: number, opener: Element | null): void {
  function onKey(event: KeyboardEvent) {
    const isRest = event.repeat || event.timeStamp < sentAt + SECOND_KEY_MS;
    if (event.key === "Enter" && event.target === opener && isRest) {
      event.preventDefault();
      event.stopPropagation();
    } else document.removeEventListener("keydown", onKey, true);
  }
  document.addEventListener("keydown", onKey, true);
}

const CONTROLS = "button, a, summary, [role^='menuitem'], [role='option'], [role='treeitem']";
const controlAt = ({ target }: MouseEvent) => (target instanceof Element ? target.closest(CONTROLS) : null);
const isInARow = (control: Element | null) => control?.hasAttribute("data-in-a-row");

/**
 * A click can bring something else under the pointer, such as what a closed menu has covered, and lead the focus into a
 * field. The second one of a double click was meant for the same control: it presses nothing else, and the focus stays.
 * Whoever goes on clicking means what is there by now.
 * Buttons that one presses in a row, to close several tabs or go back some steps, say `data-in-a-row`: each click counts.
 */
export function keepDoubleClicksTogether(): () => void {
  const listening = new AbortController();
  const options = { signal: listening.signal, capture: true };
  let pressed: Element | null = null;
  let focusBefore: Element | null = null;

  function ignoreStray(event: MouseEvent) {
    const control = controlAt(event);
    const isMeant = control === pressed || (isInARow(control) && isInARow(pressed));
    if (event.detail === 2 && pressed && !isMeant) ignoreSecondClick(event);
  }
  function onPress(event: MouseEvent) {
    if (event.detail <= 1) pressed = controlAt(event);
    const isAgain = event.detail > 1 && pressed && controlAt(event) === pressed;
    if (isAgain && document.activeElement !== focusBefore) event.preventDefault();
    ignoreStray(event);
  }
  function onClick(event: MouseEvent) {
    if (event.detail <= 1) focusBefore = document.activeElement;
    ignoreStray(event);
  }
  document.addEventListener("mousedown", onPress, options);
  document.addEventListener("click", onClick, options);
  return () => listening.abort();
}
