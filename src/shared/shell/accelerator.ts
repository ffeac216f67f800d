export interface Accelerator {
  ctrlKey: boolean;
  metaKey: boolean;
  altKey: boolean;
  shiftKey: boolean;
  /** A character in upper case, or a name such as "F11". */
  key: string;
}

/** Reads texts such as "CmdOrCtrl+Shift+N". */
export function parseAccelerator(text: string, platform: string): Accelerator {
  const parts = text.split(/\+(?!$)/);
  const key = parts.pop() ?? "";
  const has = (...names: string[]) => names.some((name) => parts.includes(name));
  const hasPrimary = has("CmdOrCtrl", "CommandOrControl");
  return {
    ctrlKey: has("Ctrl", "Control") || (hasPrimary && platform !== "darwin"),
    metaKey: has("Cmd", "Command", "Super", "Meta") || (hasPrimary && platform === "darwin"),
    altKey: has("Alt", "Option"),
    shiftKey: has("Shift"),
    key: key.length === 1 ? key.toUpperCase() : key,
  };
}
