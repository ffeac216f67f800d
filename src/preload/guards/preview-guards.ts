/*
 * Listens in the capture phase for browser commands, context menus, new-window clicks and dragged
 * files, and cancels what the browser would do with them. Command keys are also passed on, as a
 * chord, through a global binding.
 */
import { chordOf, isBrowserCommand } from "@shared/shell/browser-keys";
import { PREVIEW_KEY_BINDING } from "@shared/shell/page-boot";
import { asksForNewWindow } from "./new-window-gesture";

/** Runs in a world of its own in every frame of a preview, even where the preview's scripts may not. */
export function guardPreview(platform: string): void {
  // Events dispatched by scripts are not trusted and pass untouched.
  const guard = <Type extends keyof WindowEventMap>(
    type: Type,
    listener: (event: WindowEventMap[Type]) => void,
  ) => addEventListener(type, (event) => event.isTrusted && listener(event), true);

  guard("keydown", (event) => {
    if (!isBrowserCommand(event, platform)) return;
    event.preventDefault();
    // A held key is cancelled at every repeat but reported once.
    if (!event.repeat) Reflect.get(globalThis, PREVIEW_KEY_BINDING)(chordOf(event));
  });
  guard("contextmenu", (event) => event.preventDefault());
  // The presses around a click are stopped too, so later listeners don't see half a gesture.
  for (const type of ["pointerdown", "pointerup", "mousedown", "mouseup", "click", "auxclick"] as const) {
    guard(type, (event) => {
      if (!asksForNewWindow(event)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    });
  }
  for (const type of ["dragover", "drop"] as const) {
    guard(type, (event) => {
      if (!event.dataTransfer?.types.includes("Files")) return;
      event.preventDefault();
      event.dataTransfer.dropEffect = "none";
    });
  }
}
