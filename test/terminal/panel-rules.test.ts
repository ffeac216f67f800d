/*
 * Tests three rules of the terminal panel that need no running shell: which key presses are left
 * to the page, how far the panel's height may go, and when waiting output is thrown away. Each is
 * a table of inputs and expected results.
 */
import { isNativeClipboardShortcut } from "@renderer/terminal/clipboard-keys";
import { OutputBacklog } from "@renderer/terminal/output-backlog";
import { clampTerminalHeight } from "@renderer/terminal/terminal-height";
import { expect, test } from "vitest";

// Only Windows leaves these keys to the page, and copying also needs a selection. Shift or Alt
// turns the chord into a different one.
test.each([
  ["win32", "Ctrl+v", false, true],
  ["win32", "Ctrl+V", false, true],
  ["win32", "Ctrl+c", true, true],
  ["win32", "Ctrl+c", false, false],
  ["win32", "Ctrl+Shift+C", true, false],
  ["win32", "Ctrl+Alt+v", false, false],
  ["linux", "Ctrl+v", false, false],
  ["darwin", "Ctrl+c", true, false],
])("on %s, %s with a selection (%s) is left to the page: %s", (platform, chord, selected, native) => {
  const held = (name: string) => chord.includes(name);
  const modifiers = { ctrlKey: held("Ctrl"), shiftKey: held("Shift"), altKey: held("Alt"), metaKey: false };
  expect(
    isNativeClipboardShortcut({ key: chord.slice(-1), code: "", ...modifiers }, platform, selected),
  ).toBe(native);
});

// The upper bound is four fifths of the column and beats the minimum of 120: a column of 100 gives
// 80. A negative column gives 0.
test.each([
  [50, 1000, 120],
  [900, 1000, 800],
  [50, 100, 80],
  [200, -10, 0],
])("a height of %d in a column of %d becomes %d", (height, available, clamped) => {
  expect(clampTerminalHeight(height, available)).toBe(clamped);
});

test.each([
  { length: 100_000, interrupted: true, whole: true },
  { length: 1_000_000, interrupted: false, whole: true },
  { length: 1_000_000, interrupted: true, whole: false },
  { length: 40_000_000, interrupted: false, whole: false },
])(
  "a backlog of $length, interrupted: $interrupted, is drawn whole: $whole",
  ({ length, interrupted, whole }) => {
    // Callbacks are held back, so output piles up as it would behind a slow terminal. The loop
    // below also reaches callbacks that are pushed while it runs, which drains the backlog to its
    // end.
    const waiting: (() => void)[] = [];
    let drawn = "";
    const backlog = new OutputBacklog({
      write(data, done) {
        drawn += data;
        waiting.push(done);
      },
    });
    const flood = "123456789\n".repeat(length / 10);
    backlog.add(flood);
    // Skipping comes before the prompt is added, so the prompt must survive in every case. An
    // interrupt drops a flood of 1,000,000 characters but not one of 100,000; 40,000,000 are cut
    // even without one.
    if (interrupted) backlog.skipFlood();
    backlog.add("prompt");
    for (const done of waiting) done();
    expect(drawn.endsWith("prompt")).toBe(true);
    expect(drawn === `${flood}prompt`).toBe(whole);
  },
);
