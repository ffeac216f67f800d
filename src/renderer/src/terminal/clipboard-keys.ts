import { keyName } from "@shared/shell/browser-keys";

type KeyPress = Pick<KeyboardEvent, "key" | "code" | "ctrlKey" | "shiftKey" | "altKey" | "metaKey">;

export const usesCtrlClipboardShortcuts = (platform: string) => platform === "win32";

/** Whether the emulator must leave the key to the page's own copy or paste. Without a selection, Ctrl+C interrupts. */
export function isNativeClipboardShortcut(event: KeyPress, platform: string, hasSelection: boolean): boolean {
  if (!usesCtrlClipboardShortcuts(platform)) return false;
  if (!event.ctrlKey || event.shiftKey || event.altKey || event.metaKey) return false;
  const key = keyName(event);
  return key === "V" || (key === "C" && hasSelection);
}
