import { INPUT_METHOD_KEY_CODE } from "@shared/shortcuts/capture-shortcut";

type KeyState = Pick<KeyboardEvent, "isComposing" | "keyCode">;

/** While true, Enter, Escape and the arrows belong to the input method. Takes React's events too. */
export function isImeComposing(event: KeyState | { nativeEvent: KeyState }): boolean {
  const { isComposing, keyCode } = "nativeEvent" in event ? event.nativeEvent : event;
  return isComposing || keyCode === INPUT_METHOD_KEY_CODE;
}
