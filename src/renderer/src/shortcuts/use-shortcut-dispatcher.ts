import { isInDialog } from "@renderer/kit/dialog-focus";
import { useAppStore } from "@renderer/store/app-store";
import { hasNoWorkspace } from "@renderer/store/interface/visibility";
import { sendVoiceShortcut } from "@renderer/voice/voice-shortcuts";
import { INPUT_METHOD_KEY_CODE } from "@shared/shortcuts/capture-shortcut";
import type { ShortcutAction } from "@shared/shortcuts/keyboard-shortcuts";
import { useEffect } from "react";
import { actionFor } from "./active-shortcuts";
import { isCommandPress } from "./fixed-keys";
import { SHORTCUT_HANDLERS } from "./shortcut-handlers";

/** These close the modal surface that they opened; the others would change the window behind a dialog. */
const ACTIONS_IN_DIALOGS: readonly ShortcutAction[] = ["sidebar", "notes"];
const MODIFIER_KEYS = ["Control", "Meta"];

/**
 * In a field on Linux, Ctrl+Shift+U begins a character by its number, and comes as a press of an input method that composes
 * nothing yet. Without the focus that ends, and the press counts as any other.
 */
function endCharacterNumber(event: KeyboardEvent): void {
  const { target, isComposing, keyCode, code, repeat, ctrlKey, shiftKey, altKey, metaKey } = event;
  if (isComposing || keyCode !== INPUT_METHOD_KEY_CODE || !(target instanceof HTMLElement)) return;
  const keys = { code, repeat, ctrlKey, shiftKey, altKey, metaKey };
  const press = new KeyboardEvent("keydown", { ...keys, bubbles: true, cancelable: true });
  if (!actionFor(press)) return;
  // A terminal would take what the blur does to its field for a deleted letter.
  event.stopPropagation();
  target.blur();
  setTimeout(() => {
    target.focus();
    target.dispatchEvent(press);
  });
}

/** Performs the configurable shortcuts, unless something nearer to the focus has used the press. */
export function useShortcutDispatcher(): void {
  useEffect(() => {
    let talkKey: string | null = null;
    const listening = new AbortController();
    const options = { signal: listening.signal };

    function onKeyDown(event: KeyboardEvent) {
      const action = !event.defaultPrevented && isCommandPress(event) && actionFor(event);
      if (!action) return;
      event.preventDefault();
      // What it opened would only appear with the first workspace.
      if (hasNoWorkspace(useAppStore.getState())) return;
      if (event.repeat || (isInDialog(event.target) && !ACTIONS_IN_DIALOGS.includes(action))) return;
      if (action === "pushToTalk") talkKey = event.code;
      SHORTCUT_HANDLERS[action]();
    }

    function stopTalking() {
      if (talkKey !== null) sendVoiceShortcut("release");
      talkKey = null;
    }

    function onKeyUp(event: KeyboardEvent) {
      // macOS reports no key-up for other keys while Command is down.
      if (event.code === talkKey || MODIFIER_KEYS.includes(event.key)) stopTalking();
    }

    window.addEventListener("keydown", endCharacterNumber, { ...options, capture: true });
    window.addEventListener("keydown", onKeyDown, options);
    window.addEventListener("keyup", onKeyUp, options);
    window.addEventListener("blur", stopTalking, options);
    const unsubscribe = oruDesktop.voice.onShortcut(SHORTCUT_HANDLERS.globalDictation);
    return () => {
      listening.abort();
      unsubscribe();
    };
  }, []);
}
