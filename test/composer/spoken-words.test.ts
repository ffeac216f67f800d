import { addWords, type Field, followUser, spokenFrom } from "@renderer/composer/spoken-words";
import { afterEach, expect, test, vi } from "vitest";

afterEach(() => vi.useRealTimers());

/** "> a" is heard after a while, ">> a" at once, and "…" is said but has yet to come. "<a" is typed over the last word. */
test.each([
  ["a correction", ["> hello world", "<Wanda", "> dear"], "Dear all, hello Wanda dear bye"],
  ["in the middle of one", ["> hello world", "<Wan", ">> dear", "da"], "Dear all, hello Wanda dear bye"],
  ["with a word marked", ["> hello world", "<", ">> dear", "Wanda"], "Dear all, hello Wanda dear bye"],
  ["punctuation", ["> hello", ", ", "> dear", "!"], "Dear all, hello, dear! bye"],
  ["what goes on before words have come", ["…", "!", "> hello", "> dear"], "Dear all, hello! dear bye"],
])("%s stays as it is typed among spoken words", (_, steps, expected) => {
  vi.useFakeTimers({ toFake: ["performance"] });
  let field: Field = { value: "Dear all, bye", selectionStart: 9, selectionEnd: 9 };
  let known = spokenFrom(9, field.value);
  let [heard, owesWords] = ["", false];
  for (const step of steps) {
    if (step === "…") owesWords = true;
    else if (step.startsWith(">")) {
      if (!step.startsWith(">>")) vi.advanceTimersByTime(5000);
      heard = `${heard} ${step.replace(/^>+ /, "")}`.trim();
      ({ known, field } = addWords(known, heard, field));
      owesWords = false;
    } else {
      if (step.startsWith("<"))
        field = { ...field, selectionStart: field.value.lastIndexOf(" ", field.selectionEnd - 1) + 1 };
      for (const letter of step.replace("<", "")) {
        const { value, selectionStart: start, selectionEnd: end } = field;
        const caret = start + 1;
        field = {
          value: value.slice(0, start) + letter + value.slice(end),
          selectionStart: caret,
          selectionEnd: caret,
        };
        known = followUser(known, field, owesWords);
      }
    }
  }
  expect(field.value).toBe(expected);
});
