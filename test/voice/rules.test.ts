import { mergeChunks, resampleLinear, rms } from "@shared/voice/voice-audio";
import { followEdit, setApart } from "@shared/voice/voice-composer";
import { expect, test } from "vitest";

test("sound is resampled along straight lines, and joined into a copy", () => {
  expect([...resampleLinear(Float32Array.of(0, 1, 2), 8000, 16_000)]).toEqual([0, 0.5, 1, 1.5, 2, 2]);
  for (const rate of [44_100, 48_000])
    expect(resampleLinear(new Float32Array(rate), rate, 16_000)).toHaveLength(16_000);
  const chunk = Float32Array.of(0.5, -0.5);
  expect(mergeChunks([chunk]).buffer).not.toBe(chunk.buffer);
  expect([rms(chunk), rms(mergeChunks([]))]).toEqual([0.5, 0]);
});

// Brackets mark the dictated span, and "|" the caret after the edit.
test.each([
  ["ab[cd]ef", "aX|bcdef", "aXb[cd]ef"],
  ["ab[cd]ef", "|bcdef", "b[cd]ef"],
  ["ab[cd]ef", "abcdX|ef", "ab[cd]Xef"],
  ["ab[cd]ef", "abcX|def", "ab[cXd]ef"],
  ["ab[cd]ef", "abc|ef", "ab[c]ef"],
  ["ab[cd]ef", "aX|def", "aX[d]ef"],
  ["ab[cd]ef", "abcX|f", "ab[c]Xf"],
  ["ab[cd]ef", "X|", "X[]"],
  ["ab[]", "abX|", "abX[]"],
  ["a[a]a", "a|aaa", "aa[a]a"],
  ["a[a]a", "aaaa|", "a[a]aa"],
])("%s edited to %s is %s", (before, edited, expected) => {
  const anchor = before.indexOf("[");
  const after = edited.replace("|", "");
  const span = followEdit(
    { anchor, length: before.indexOf("]") - anchor - 1 },
    before.replace(/[[\]]/g, ""),
    after,
    edited.indexOf("|"),
  );
  const end = span.anchor + span.length;
  expect(`${after.slice(0, span.anchor)}[${after.slice(span.anchor, end)}]${after.slice(end)}`).toBe(
    expected,
  );
});

test.each([
  ["One.", "Two", "three", " Two "],
  ["one ", "two", " three", "two"],
  ["(", "two", ")", "two"],
  ["你好", "世界", "吗", "世界"],
  ["one", "", "three", ""],
])("between %j, %j and %j", (before, transcript, after, expected) => {
  expect(setApart(before, transcript, after)).toBe(expected);
});
