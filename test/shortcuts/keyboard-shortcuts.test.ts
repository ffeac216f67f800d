/*
 * Checks the shared shortcut functions without a page: reading a binding, writing it out for each
 * platform, finding conflicts in a map, completing a stored map, and turning a key press into a
 * binding. What ties them together is Mod, which stands for Meta on macOS and Control elsewhere,
 * so the same text can mean different keys.
 */
import { captureShortcut } from "@shared/shortcuts/capture-shortcut";
import {
  DEFAULT_KEYBOARD_SHORTCUTS,
  duplicateShortcutOwner,
  normalizeKeyboardShortcuts,
  shortcutProblem,
} from "@shared/shortcuts/keyboard-shortcuts";
import { formatShortcut, parseShortcut, shortcutAccelerator } from "@shared/shortcuts/shortcut-binding";
import { expect, test } from "vitest";

test.each([
  "Mod+Ctrl+K",
  "Alt+K",
  "K",
  "Mod+Mod+K",
  "Mod+Space",
  "Mod+k",
  "Mod++K",
  "Mod+F13",
  "Mod+Foo+K",
  "",
  5,
])("%j is no binding", (value) => expect(parseShortcut(value)).toBeNull());

// The modifiers may be written in any order, but come out in a fixed one. Only Mod changes its key
// with the platform; Ctrl and Meta keep theirs.
test.each([
  ["Shift+Mod+BracketLeft", "CommandOrControl+Shift+[", "Cmd+Shift+[", "Ctrl+Shift+["],
  ["Ctrl+Alt+F5", "Control+Alt+F5", "Ctrl+Alt+F5", "Ctrl+Alt+F5"],
  ["Meta+Backquote", "Super+`", "Cmd+`", "Meta+`"],
])("%s as an accelerator and as a text", (binding, ...forms) => {
  expect([
    shortcutAccelerator(binding),
    formatShortcut(binding, "darwin"),
    formatShortcut(binding, "linux"),
  ]).toEqual(forms);
});

const RESERVED = { kind: "reserved", action: "notes" };
const DUPLICATE = { kind: "duplicate", action: "notes", other: "commandPalette" } as const;
const INVALID = { kind: "invalid", action: "notes" };

// Null is a shortcut turned off and no problem, while undefined is invalid. Ctrl+K collides with
// the command palette only where Mod is Control, and Meta+K only on macOS.
test.each([
  [null, null, null],
  [undefined, INVALID, INVALID],
  ["Mod+S", RESERVED, RESERVED],
  ["Mod+P", null, RESERVED],
  ["Ctrl+K", null, DUPLICATE],
  ["Meta+K", DUPLICATE, null],
])("the problem of %s on macOS and elsewhere", (notes, onMac, elsewhere) => {
  const shortcuts = { ...DEFAULT_KEYBOARD_SHORTCUTS, notes };
  expect(shortcutProblem(shortcuts, "darwin")).toEqual(onMac);
  expect(shortcutProblem(shortcuts, "win32")).toEqual(elsewhere);
});

test("a duplicate names the action on the other side", () => {
  expect(duplicateShortcutOwner(DUPLICATE, "notes")).toBe("commandPalette");
  expect(duplicateShortcutOwner(DUPLICATE, "commandPalette")).toBe("notes");
  expect(duplicateShortcutOwner(DUPLICATE, "diff")).toBeNull();
});

test("a stored map is completed and made canonical", () => {
  expect(normalizeKeyboardShortcuts([])).toEqual(DEFAULT_KEYBOARD_SHORTCUTS);
  // "Ctrl+g" is no binding, so diff falls back to its default. Null is kept, the modifiers of
  // notes are put in order, and the unknown key is dropped.
  expect(
    normalizeKeyboardShortcuts({ diff: "Ctrl+g", files: null, notes: "Shift+Alt+Ctrl+G", other: 1 }),
  ).toEqual({
    ...DEFAULT_KEYBOARD_SHORTCUTS,
    files: null,
    notes: "Ctrl+Alt+Shift+G",
  });
});

// Codes decide, not characters: Digit1 gives 1 although the key types "&". Shift alone, Enter, and
// a press taken by an input method (229) give nothing.
test.each([
  [{ ctrlKey: true }, "Ctrl+K", "Mod+K"],
  [{ metaKey: true, altKey: true, shiftKey: true }, "Mod+Alt+Shift+K", "Meta+Alt+Shift+K"],
  [{ ctrlKey: true, metaKey: true }, "Ctrl+Meta+K", "Ctrl+Meta+K"],
  [{ ctrlKey: true, code: "Backquote", key: "^" }, "Ctrl+Backquote", "Mod+Backquote"],
  [{ ctrlKey: true, code: "Digit1", key: "&" }, "Ctrl+1", "Mod+1"],
  [{ ctrlKey: true, code: "NumpadDivide", key: "/" }, "Ctrl+Slash", "Mod+Slash"],
  [{ shiftKey: true }, null, null],
  [{ ctrlKey: true, code: "Enter", key: "Enter" }, null, null],
  [{ ctrlKey: true, keyCode: 229 }, null, null],
])("the press %j is captured on macOS and elsewhere", (press, onMac, elsewhere) => {
  const event = {
    code: "KeyK",
    key: "л",
    ctrlKey: false,
    metaKey: false,
    altKey: false,
    shiftKey: false,
    ...press,
  };
  expect([captureShortcut(event, "darwin"), captureShortcut(event, "linux")]).toEqual([onMac, elsewhere]);
});
