/*
 * Checks which key presses belong to the browser on each platform, and how a pressed key is named.
 */
import { chordOf, isBrowserCommand } from "@shared/shell/browser-keys";
import { expect, it } from "vitest";

/**
 * "Ctrl+Shift+C" gives the key "C" with ctrlKey and shiftKey set. The last part is always the key.
 */
function press(text: string, code = "") {
  const parts = text.split("+");
  const has = (name: string) => parts.includes(name);
  return {
    key: parts.at(-1)!,
    code,
    ctrlKey: has("Ctrl"),
    metaKey: has("Meta"),
    altKey: has("Alt"),
    shiftKey: has("Shift"),
  };
}

it.each([
  ["linux", true, "Ctrl+n Ctrl+p Ctrl+Shift+C Ctrl+Shift+Delete Alt+ArrowLeft F5 Shift+Escape BrowserBack"],
  [
    "linux",
    false,
    "a Escape Ctrl+v Ctrl+f Ctrl+Shift+Z Ctrl+ArrowLeft Ctrl+Backspace Ctrl+= Ctrl+Alt+@ Alt+F4",
  ],
  ["darwin", true, "Meta+n Meta+Alt+i"],
  ["darwin", false, "Meta+c Meta+f Meta+h Ctrl+k Alt+ArrowLeft Alt+å"],
])("on %s, taking a key from the browser is %s for %s", (platform, expected, keys) => {
  // Keeps the keys that were judged wrongly, so a failure names them.
  expect(keys.split(" ").filter((key) => isBrowserCommand(press(key), platform) !== expected)).toEqual([]);
});

it("names a key by what it types, and by its place where that is no Latin letter, digit or sign", () => {
  // The layout decides first: "z" on KeyW is Z. "ц" and "à" fall back to W and 0.
  const typed = [
    ["z", "KeyW"],
    ["ц", "KeyW"],
    ["à", "Digit0"],
    ["&", "Digit1"],
  ];
  const chords = typed.map(([key, code]) => chordOf(press(`Ctrl+${key}`, code)));
  expect(chords).toEqual(["Ctrl+Z", "Ctrl+W", "Ctrl+0", "Ctrl+&"]);
});
