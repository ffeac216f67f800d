import { KEY_CHARACTERS, KEY_PATTERN } from "./shortcut-binding";

/** What a browser reports for a key that an input method is handling. */
export const INPUT_METHOD_KEY_CODE = 229;

const PUNCTUATION = new Map(Object.entries(KEY_CHARACTERS).map(([name, character]) => [character, name]));

interface ShortcutKeyEvent {
  code: string;
  key: string;
  ctrlKey: boolean;
  metaKey: boolean;
  altKey: boolean;
  shiftKey: boolean;
  isComposing?: boolean;
  keyCode?: number;
}

/** By the key's position where it has a known one, so that a binding survives a change of layout. */
function eventKey({ code, key }: Pick<ShortcutKeyEvent, "code" | "key">): string {
  const position = code.replace(/^(?:Key(?=[A-Z]$)|Digit(?=\d$))/, "");
  if (KEY_PATTERN.test(position)) return position;
  return PUNCTUATION.get(key) ?? key.toUpperCase();
}

/** The canonical binding of a key press; null when the press can't be a shortcut. */
export function captureShortcut(event: ShortcutKeyEvent, platform: string): string | null {
  if (event.isComposing || event.keyCode === INPUT_METHOD_KEY_CODE) return null;
  if (!event.ctrlKey && !event.metaKey) return null;
  const key = eventKey(event);
  if (!KEY_PATTERN.test(key)) return null;

  const isPrimaryAlone = !(platform === "darwin" ? event.ctrlKey : event.metaKey);
  const command = isPrimaryAlone ? ["Mod"] : [event.ctrlKey && "Ctrl", event.metaKey && "Meta"];
  return [...command, event.altKey && "Alt", event.shiftKey && "Shift", key].filter(Boolean).join("+");
}
