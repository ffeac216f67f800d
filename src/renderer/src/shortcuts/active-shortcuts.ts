import type { AppState } from "@renderer/store/app-state";
import { useAppStore } from "@renderer/store/app-store";
import { ZOOM_KEYS } from "@shared/shell/browser-keys";
import { captureShortcut } from "@shared/shortcuts/capture-shortcut";
import {
  DEFAULT_KEYBOARD_SHORTCUTS,
  type KeyboardShortcuts,
  SHORTCUT_ACTIONS,
  type ShortcutAction,
} from "@shared/shortcuts/keyboard-shortcuts";
import { formatShortcut, resolvedShortcut } from "@shared/shortcuts/shortcut-binding";
import { useTranslation } from "react-i18next";

/** Unsaved edits are in force at once, so that a new combination can be tried. */
export function activeShortcuts(state: AppState): KeyboardShortcuts {
  return state.settingsDraft.shortcuts ?? state.settings?.shortcuts ?? DEFAULT_KEYBOARD_SHORTCUTS;
}

/** The action whose combination in force this press is. By default, none takes a key that changes the window's size. */
export function actionFor(event: KeyboardEvent): ShortcutAction | undefined {
  const { platform } = oruDesktop.system;
  const binding = captureShortcut(event, platform);
  if (!binding) return undefined;
  const pressed = resolvedShortcut(binding, platform);
  const shortcuts = activeShortcuts(useAppStore.getState());
  const action = SHORTCUT_ACTIONS.find(
    (each) => resolvedShortcut(shortcuts[each] ?? "", platform) === pressed,
  );
  return action && ZOOM_KEYS.has(event.key) && !isRebound(action) ? undefined : action;
}

/** Whether the user has changed or disabled this action's combination. */
export function isRebound(action: ShortcutAction): boolean {
  const resolved = (shortcuts: KeyboardShortcuts) =>
    resolvedShortcut(shortcuts[action] ?? "", oruDesktop.system.platform);
  return resolved(activeShortcuts(useAppStore.getState())) !== resolved(DEFAULT_KEYBOARD_SHORTCUTS);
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
