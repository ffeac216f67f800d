import type { AppState } from "@renderer/store/app-state";
import { useAppStore } from "@renderer/store/app-store";
import {
  DEFAULT_KEYBOARD_SHORTCUTS,
  type KeyboardShortcuts,
  type ShortcutAction,
} from "@shared/shortcuts/keyboard-shortcuts";
import { formatShortcut } from "@shared/shortcuts/shortcut-binding";
import { useTranslation } from "react-i18next";

/** Unsaved edits are in force at once, so that a new combination can be tried. */
export function activeShortcuts(state: AppState): KeyboardShortcuts {
  return state.settingsDraft.shortcuts ?? state.settings?.shortcuts ?? DEFAULT_KEYBOARD_SHORTCUTS;
}

/** "Diff viewer (Ctrl+G)", or the bare label while the action has no combination. */
export function useLabelWithShortcut(label: string, action: ShortcutAction): string {
  const { t } = useTranslation();
  const binding = useAppStore((state) => activeShortcuts(state)[action]);
  if (!binding) return label;
  return t("settings.shortcuts.actionWithShortcut", {
    action: label,
    shortcut: formatShortcut(binding, oruDesktop.system.platform),
  });
}
