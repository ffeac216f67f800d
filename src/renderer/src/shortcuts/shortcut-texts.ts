/*
 * Turns shortcut actions, problems and refused presses into translated text for the settings.
 * `refusalText` is the more specific wording for a press just made and falls back on
 * `problemText`, which can also describe a problem in the stored bindings. `paletteHint` compares
 * bindings with the fixed keys to explain which combination opens what.
 */
import type { TextKey, Translate } from "@shared/i18n/translate";
import {
  DEFAULT_KEYBOARD_SHORTCUTS,
  duplicateShortcutOwner,
  type KeyboardShortcuts,
  type ShortcutAction,
  type ShortcutProblem,
} from "@shared/shortcuts/keyboard-shortcuts";
import { formatShortcut, resolvedShortcut } from "@shared/shortcuts/shortcut-binding";
import { FIXED_KEYS, shownFixedKey } from "./fixed-keys";

/**
 * The `Record` type makes the compiler demand a label for a newly added action.
 */
export const ACTION_LABELS: Record<ShortcutAction, TextKey> = {
  modelSelector: "settings.shortcuts.modelSelector",
  sidebar: "settings.shortcuts.sidebar",
  files: "chat.toolbar.fileTree",
  diff: "chat.toolbar.diffViewer",
  terminal: "chat.toolbar.terminal",
  review: "chat.toolbar.reviewPanel",
  newSession: "common.newSession",
  previousProject: "settings.shortcuts.previousProject",
  nextProject: "settings.shortcuts.nextProject",
  previousSession: "settings.shortcuts.previousSession",
  nextSession: "settings.shortcuts.nextSession",
  commitPush: "settings.shortcuts.commitPush",
  settings: "common.settings",
  commandPalette: "settings.shortcuts.commandPalette",
  notes: "settings.shortcuts.notes",
  pushToTalk: "settings.shortcuts.pushToTalk",
  globalDictation: "settings.shortcuts.globalDictation",
};

/** A press that the editor did not take; `binding` is null when it was no combination at all. */
export interface ShortcutRefusal {
  /**
   * The action whose row was recording, which need not be the one that already holds the
   * combination.
   */
  action: ShortcutAction;
  binding: string | null;
  problem: ShortcutProblem;
}

/**
 * Apart from "duplicate", the kind is itself the end of the text key: "invalid" reads
 * `settings.shortcuts.invalid`. A new kind therefore needs a text of that name.
 */
export function problemText(t: Translate, problem: ShortcutProblem): string {
  if (problem.kind !== "duplicate") return t(`settings.shortcuts.${problem.kind}`);
  return t("settings.shortcuts.duplicate", {
    action: t(ACTION_LABELS[problem.action]),
    other: t(ACTION_LABELS[problem.other]),
  });
}

/**
 * For a clash, names the pressed combination and the action that has it. Without a binding or an
 * owner, the general wording has to do.
 */
export function refusalText(t: Translate, { action, binding, problem }: ShortcutRefusal): string {
  const owner = duplicateShortcutOwner(problem, action);
  if (!binding || !owner) return problemText(t, problem);
  return t("settings.shortcuts.inUse", {
    shortcut: formatShortcut(binding, oruDesktop.system.platform),
    action: t(ACTION_LABELS[owner]),
  });
}

/** The palette's default combination is also the search's fixed one, which wins. */
export function paletteHint(t: Translate, shortcuts: KeyboardShortcuts): string | null {
  const { platform } = oruDesktop.system;
  // Both sides of a comparison go through this, so that bindings are matched as they resolve on
  // this platform and not by their spelling.
  const resolved = (binding: string | null) => resolvedShortcut(binding ?? "", platform);
  const binding = shortcuts.commandPalette;
  // A disabled palette shortcut, or one moved off its default, needs no explanation.
  if (!binding || resolved(binding) !== resolved(DEFAULT_KEYBOARD_SHORTCUTS.commandPalette)) return null;
  // If the user gives `notes` the combination Mod+Shift+K, `openSearch` leaves that press to
  // `notes`. The fixed key then no longer opens the palette, and the hint must not promise it.
  const taken = Object.values(shortcuts).map(resolved).includes(resolved(FIXED_KEYS.palette));
  return t(taken ? "settings.shortcuts.paletteWithoutKey" : "settings.shortcuts.paletteFixedKey", {
    search: formatShortcut(binding, platform),
    palette: shownFixedKey("palette"),
  });
}
