/** A binding is modifiers and one key joined by "+". "Mod" is Command on macOS and Control elsewhere. */
const MODIFIERS = ["Mod", "Ctrl", "Meta", "Alt", "Shift"] as const;

export const KEY_CHARACTERS: Record<string, string> = {
  Backquote: "`",
  Comma: ",",
  Period: ".",
  Slash: "/",
  Backslash: "\\",
  BracketLeft: "[",
  BracketRight: "]",
  Minus: "-",
  Equal: "=",
  Semicolon: ";",
  Quote: "'",
};

export const KEY_PATTERN = new RegExp(
  `^(?:[A-Z0-9]|F[1-9]|F1[0-2]|${Object.keys(KEY_CHARACTERS).join("|")})$`,
);

const ACCELERATOR_NAMES: Record<string, string> = {
  ...KEY_CHARACTERS,
  Mod: "CommandOrControl",
  Ctrl: "Control",
  Meta: "Super",
};

/** The parts in canonical order, the key last; null for anything that is not a valid binding. */
export function parseShortcut(value: unknown): string[] | null {
  if (typeof value !== "string") return null;
  const given = value.split("+");
  const key = given.pop() ?? "";
  const modifiers = MODIFIERS.filter((modifier) => given.includes(modifier));
  const hasMod = modifiers.includes("Mod");
  const hasNamedKey = modifiers.includes("Ctrl") || modifiers.includes("Meta");
  // Fewer known modifiers than given ones means a stranger, or one named twice.
  if (!KEY_PATTERN.test(key) || modifiers.length !== given.length || hasMod === hasNamedKey) return null;
  return [...modifiers, key];
}

function resolvedParts(binding: string, platform: string): string[] {
  const primary = platform === "darwin" ? "Meta" : "Ctrl";
  return (parseShortcut(binding) ?? []).map((part) => (part === "Mod" ? primary : part));
}

/** The form in which bindings are compared; empty for one that is not valid. */
export function resolvedShortcut(binding: string, platform: string): string {
  return resolvedParts(binding, platform).join("+");
}

/** The text people see, such as "Cmd+Shift+[". */
export function formatShortcut(binding: string, platform: string): string {
  return resolvedParts(binding, platform)
    .map((part) => (part === "Meta" && platform === "darwin" ? "Cmd" : (KEY_CHARACTERS[part] ?? part)))
    .join("+");
}

/** The form the desktop shell registers, such as "CommandOrControl+Shift+[". */
export function shortcutAccelerator(binding: string | null): string | null {
  const parts = parseShortcut(binding);
  return parts ? parts.map((part) => ACCELERATOR_NAMES[part] ?? part).join("+") : null;
}
