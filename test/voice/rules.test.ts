/*
 * Pins down the voice rules for sound and text with worked examples: resampling and joining audio,
 * keeping the insertion place through an edit, and spacing a transcript between its neighbours.
 */
import { mergeChunks, resampleLinear, rms } from "@shared/voice/voice-audio";
import { followEdit, setApart } from "@shared/voice/voice-composer";
import { expect, test } from "vitest";

test("sound is resampled along straight lines, and joined into a copy", () => {
  // At double the rate, output n reads input position n / 2, so output 1 lies halfway between 0
  // and 1. Output 5 would read 2.5, past the end, and repeats the last sample.
  expect([...resampleLinear(Float32Array.of(0, 1, 2), 8000, 16_000)]).toEqual([0, 0.5, 1, 1.5, 2, 2]);
  for (const rate of [44_100, 48_000])
    expect(resampleLinear(new Float32Array(rate), rate, 16_000)).toHaveLength(16_000);
  const chunk = Float32Array.of(0.5, -0.5);
  expect(mergeChunks([chunk]).buffer).not.toBe(chunk.buffer);
  expect([rms(chunk), rms(mergeChunks([]))]).toEqual([0.5, 0]);
});

// "^" marks where the next words belong, and "|" the caret after the edit.
test.each([
  ["abcd^ef", "aX|bcdef", "aXbcd^ef"],
  ["abcd^ef", "|bcdef", "bcd^ef"],
  ["abcd^ef", "abcdX|ef", "abcdX^ef"],
  ["abcd^ef", "abcdeX|f", "abcd^eXf"],
  ["abcd^ef", "abX|ef", "abX^ef"],
  ["abcd^ef", "abc|ef", "abc^ef"],
  ["abcd^ef", "abcX|f", "abcX^f"],
  ["abcd^ef", "X|", "X^"],
  ["ab^", "abX|", "abX^"],
  ["aa^a", "a|aaa", "aaa^a"],
  ["aa^a", "aaaa|", "aa^aa"],
])("%s edited to %s is %s", (before, edited, expected) => {
  // For "aX|bcdef" the old place is 4 and the caret 2; one letter was added before the place, so
  // it becomes 5.
  const after = edited.replace("|", "");
  const place = followEdit(before.indexOf("^"), before.replace("^", ""), after, edited.indexOf("|"));
  expect(`${after.slice(0, place)}^${after.slice(place)}`).toBe(expected);
});

test.each([
  ["One.", "Two", "three", " Two "],
  ["one ", "two", " three", "two"],
  ["(", "two", ")", "two"],
  ["你好", "世界", "吗", "世界"],
  ["one", "", "three", ""],
])("between %j, %j and %j", (before, transcript, after, expected) => {
  // Spaces appear between words, but not beside existing ones, inside brackets or between Chinese
  // characters.
  expect(setApart(before, transcript, after)).toBe(expected);
});
