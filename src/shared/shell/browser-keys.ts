type KeyFacts = Record<"ctrlKey" | "metaKey" | "altKey" | "shiftKey", boolean> & {
  key: string;
  code: string;
};

/** With F for the browser's search, which is that of every view without its own. */
const EDITING_LETTERS = new Set(["A", "C", "F", "V", "X", "Y", "Z"]);
const SHIFTED_EDITING_LETTERS = new Set(["V", "Z"]);
const CARET_KEY = /^(Arrow\w+|Home|End|Backspace|Delete|Insert|Enter)$/;
export const ZOOM_KEYS: ReadonlySet<string> = new Set(["=", "+", "-", "_", "0"]);
const MODIFIER_KEY = /^(Control|Shift|Alt|AltGraph|Meta)$/;
const MAC_SYSTEM_KEYS = new Set(["H", "`"]);

/** What a key types, in upper case. One that types no Latin letter, digit or sign counts by where it lies. */
export function keyName({ key, code }: Pick<KeyFacts, "key" | "code">): string {
  if (key.length > 1) return key;
  const place = /^(?:Key|Digit)([A-Z0-9])$/.exec(code)?.[1];
  return place && !/[ -~]/.test(key) ? place : key.toUpperCase();
}

export function toChord(modifiers: Omit<KeyFacts, "key" | "code">, key: string): string {
  const { ctrlKey, metaKey, altKey, shiftKey } = modifiers;
  return [ctrlKey && "Ctrl", metaKey && "Meta", altKey && "Alt", shiftKey && "Shift", key]
    .filter(Boolean)
    .join("+");
}

export function chordOf(event: KeyFacts): string {
  return toChord(event, keyName(event));
}

function isEditingOrZoom(key: string, shift: boolean): boolean {
  if (shift && key === "Delete") return false;
  return (
    CARET_KEY.test(key) || ZOOM_KEYS.has(key) || (shift ? SHIFTED_EDITING_LETTERS : EDITING_LETTERS).has(key)
  );
}

/** Whether the browser might take the key as a command of its own (new tab, print, back, …). */
export function isBrowserCommand(event: KeyFacts, platform: string): boolean {
  const key = keyName(event);
  const { ctrlKey, metaKey, altKey, shiftKey } = event;
  if (MODIFIER_KEY.test(key)) return false;
  if (/^(F\d+|Browser\w+)$/.test(key)) return !(shiftKey && key === "F10") && !(altKey && key === "F4");
  if (shiftKey && key === "Escape") return true;
  // On macOS, Control and Option only ever edit and type.
  if (platform === "darwin") {
    return metaKey && !MAC_SYSTEM_KEYS.has(key) && (altKey || !isEditingOrZoom(key, shiftKey));
  }
  // Control with Alt is how Windows reports the key that types "@" or "€" on many layouts.
  if (ctrlKey && altKey) return false;
  return altKey ? key !== " " : ctrlKey && !isEditingOrZoom(key, shiftKey);
}
