import type { MouseEvent } from "react";

/** The second half of a double click meets the place where a button was, for which a bar can be marked. */
const CONTROL = "button, input[type=checkbox], label:has(input[type=checkbox]), [data-beside-text]";
/** It shows another view, where the writing ends. */
const TOGGLE = "[aria-pressed]";
const TEXT = "[contenteditable=true], [data-title]";

/** A button or checkbox that is pressed with the mouse leaves the keyboard to whoever is writing a text or its title. */
export function leaveKeyboard(event: MouseEvent): void {
  const { activeElement: writer } = document;
  const control = event.target instanceof Element && event.target.closest(CONTROL);
  if (!control || control.matches(TOGGLE) || !(writer instanceof HTMLElement && writer.matches(TEXT))) return;
  const goOn = () => writer.focus({ preventScroll: true });
  // What is dragged must take the focus, and gives it back when it is let go.
  const dragged = control.closest("[draggable=true]");
  if (dragged) dragged.addEventListener("dragend", goOn, { once: true });
  else event.preventDefault();
  // The words beside a checkbox hand the focus on to it only after the press.
  if (control instanceof HTMLLabelElement) control.control?.addEventListener("focus", goOn, { once: true });
}
