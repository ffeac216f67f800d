import type { Unsubscribe } from "@shared/util/emitter";

function refuseElsewhere(event: InputEvent): void {
  if (!event.inputType.startsWith("history") || event.target === document.activeElement) return;
  event.preventDefault();
  // An editor with a history of its own would take the event for the key.
  event.stopPropagation();
}

/**
 * Undo and redo change the field that has the keyboard. The browser has one history for all of a window, and goes on with what
 * was typed in another one.
 */
export function undoInPlace(): Unsubscribe {
  window.addEventListener("beforeinput", refuseElsewhere, true);
  return () => window.removeEventListener("beforeinput", refuseElsewhere, true);
}
