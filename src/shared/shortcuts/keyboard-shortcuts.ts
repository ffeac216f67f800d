import { isObject } from "@shared/util/guards";
import { parseShortcut, resolvedShortcut } from "./shortcut-binding";

/** In the order of the editor's rows and of validation. */
export const SHORTCUT_ACTIONS = [
  "modelSelector",
  "sidebar",
  "files",
  "diff",
  "terminal",
  "review",
  "newSession",
  "previousProject",
  "nextProject",
  "previousSession",
  "nextSession",
  "commitPush",
  "settings",
  "commandPalette",
  "notes",
  "pushToTalk",
  "globalDictation",
] as const;

export type ShortcutAction = (typeof SHORTCUT_ACTIONS)[number];

/** Null switches an action off. */
export type KeyboardShortcuts = Record<ShortcutAction, string | null>;

export const DEFAULT_KEYBOARD_SHORTCUTS: KeyboardShortcuts = {
  modelSelector: "Mod+Shift+M",
  sidebar: "Mod+B",
  files: "Mod+Shift+E",
  diff: "Mod+G",
  terminal: "Ctrl+Backquote",
  review: "Mod+Shift+U",
  newSession: "Mod+N",
  previousProject: "Mod+Shift+BracketLeft",
  nextProject: "Mod+Shift+BracketRight",
  previousSession: "Mod+BracketLeft",
  nextSession: "Mod+BracketRight",
  commitPush: "Mod+Shift+H",
  settings: "Mod+Comma",
  commandPalette: "Mod+K",
  notes: "Ctrl+Shift+P",
  pushToTalk: "Mod+Shift+T",
  globalDictation: null,
};

/** Left to the menu and the editors. */
const RESERVED_SHORTCUTS = [
  "Mod+Shift+N",
  "Mod+O",
  "Mod+Q",
  "Mod+W",
  "Mod+M",
  "Mod+R",
  "Mod+Shift+R",
  "Mod+Alt+I",
  "Ctrl+Shift+I",
  "Mod+Z",
  "Mod+Shift+Z",
  "Mod+Y",
  "Mod+X",
  "Mod+C",
  "Mod+V",
  "Mod+Shift+V",
  "Mod+A",
  "Mod+S",
  "Mod+F",
  "Ctrl+P",
  "Mod+Equal",
  "Mod+Shift+Equal",
  "Mod+Minus",
  "Mod+0",
];

export type ShortcutProblem =
  | { kind: "invalid" | "reserved"; action: ShortcutAction }
  | { kind: "duplicate"; action: ShortcutAction; other: ShortcutAction };

/** The first problem of a map; an action that is missing from it is invalid. */
export function shortcutProblem(
  shortcuts: Partial<Record<ShortcutAction, unknown>>,
  platform: string,
): ShortcutProblem | null {
  const reserved = new Set(RESERVED_SHORTCUTS.map((binding) => resolvedShortcut(binding, platform)));
  const owners = new Map<string, ShortcutAction>();
  for (const action of SHORTCUT_ACTIONS) {
    const binding = shortcuts[action];
    if (binding === null) continue;
    const resolved = typeof binding === "string" && resolvedShortcut(binding, platform);
    if (!resolved) return { kind: "invalid", action };
    if (reserved.has(resolved)) return { kind: "reserved", action };
    const other = owners.get(resolved);
    if (other) return { kind: "duplicate", action, other };
    owners.set(resolved, action);
  }
  return null;
}

/** The action that `action` collides with, when the problem is such a collision. */
export function duplicateShortcutOwner(
  problem: ShortcutProblem,
  action: ShortcutAction,
): ShortcutAction | null {
  if (problem.kind !== "duplicate") return null;
  if (problem.action === action) return problem.other;
  return problem.other === action ? problem.action : null;
}

/** A complete map from whatever was stored. Reserved and duplicate bindings stay: only saving refuses them. */
export function normalizeKeyboardShortcuts(stored: unknown): KeyboardShortcuts {
  const shortcuts = { ...DEFAULT_KEYBOARD_SHORTCUTS };
  if (!isObject(stored)) return shortcuts;
  for (const action of SHORTCUT_ACTIONS) {
    const parts = parseShortcut(stored[action]);
    if (parts) shortcuts[action] = parts.join("+");
    else if (stored[action] === null) shortcuts[action] = null;
  }
  return shortcuts;
}
