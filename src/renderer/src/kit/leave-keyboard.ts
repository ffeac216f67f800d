import type { MouseEvent } from "react";

/** Not what shows another view, where the writing ends. */
const CONTROL = ":is(button, input[type=checkbox], label:has(input[type=checkbox])):not([aria-pressed])";

/** A button or checkbox that is pressed with the mouse leaves the keyboard to whoever is writing in an editor. */
export function leaveKeyboard(event: MouseEvent): void {
  const { activeElement: writer } = document;
  const control = event.target instanceof Element && event.target.closest(CONTROL);
  if (!control || !(writer instanceof HTMLElement && writer.isContentEditable)) return;
  const goOn = () => writer.focus({ preventScroll: true });
  // What is dragged must take the focus, and gives it back when it is let go.
  const dragged = control.closest("[draggable=true]");
  if (dragged) dragged.addEventListener("dragend", goOn, { once: true });
  else event.preventDefault();
  // The words beside a checkbox hand the focus on to it only after the press.
  if (control instanceof HTMLLabelElement) control.control?.addEventListener("focus", goOn, { once: true });
}
