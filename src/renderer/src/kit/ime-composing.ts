/** What platforms report for a key that an input method is still processing. */
const IME_KEY_CODE = 229;

type KeyState = Pick<KeyboardEvent, "isComposing" | "keyCode">;

/** While true, Enter, Escape and the arrows belong to the input method. Takes React's events too. */
export function isImeComposing(event: KeyState | { nativeEvent: KeyState }): boolean {
  const { isComposing, keyCode } = "nativeEvent" in event ? event.nativeEvent : event;
  return isComposing || keyCode === IME_KEY_CODE;
}
