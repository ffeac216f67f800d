/*
 * Describes the terminal's right-click menu as data: labels, icons and actions that call back into
 * the emulator or the given paste function. The selection is read once, while the menu is being
 * built, and the copy entry depends on that reading alone.
 */
import { type ContextMenuItem, menuDivider } from "@renderer/kit/context-menu";
import { copyText, pasteWith } from "@renderer/util/clipboard";
import { t } from "@shared/i18n/translate";
import { Clipboard, Copy, TextSelect, Trash2 } from "lucide-react";

/** The emulator keeps its own selection and input, out of the default menu's reach. */
interface MenuTerminal {
  getSelection(): string;
  selectAll(): void;
  clear(): void;
}

export function buildTerminalContextMenu(
  terminal: MenuTerminal,
  paste: (text: string) => void,
  showShortcuts: boolean,
): ContextMenuItem[] {
  // A selection that changes while the menu is open does not change what gets copied. An empty
  // string disables the entry.
  const selection = terminal.getSelection();
  return [
    {
      id: "terminal-copy",
      label: t("common.copy"),
      shortcut: showShortcuts ? t("contextMenu.shortcuts.copy") : undefined,
      icon: Copy,
      disabled: !selection,
      action: () => copyText(selection, true),
    },
    {
      id: "terminal-paste",
      label: t("common.paste"),
      shortcut: showShortcuts ? t("contextMenu.shortcuts.paste") : undefined,
      icon: Clipboard,
      action: () => pasteWith(paste),
    },
    menuDivider("divider-terminal-1"),
    {
      id: "terminal-select-all",
      label: t("common.selectAll"),
      icon: TextSelect,
      action: () => terminal.selectAll(),
    },
    {
      id: "terminal-clear",
      label: t("terminal.clearAriaLabel"),
      icon: Trash2,
      action: () => terminal.clear(),
    },
  ];
}
