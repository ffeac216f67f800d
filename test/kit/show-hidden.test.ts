import { showHidden } from "@renderer/kit/show-hidden";
import { fence, splitAtFences } from "@shared/util/fences";
import { expect, test } from "vitest";

test.each([
  ["if a\n\n    b\r\n👩‍💻\tc", "if a\n\n    b\n👩‍💻\tc"],
  ["rm \u202etxt.a\u200b\0", "rm \\u{202e}txt.a\\u{200b}\\u{0}"],
  [`a${"\n".repeat(60)}b`, "a ⏎ × 60\nb"],
  [`a${"\u2800".repeat(90)}b`, "a \\u{2800} × 90\nb"],
  ["a\u{e0041}\u{fe01}\u034fb", "a\\u{e0041}\\u{fe01}\\u{34f}b"],
  ["❤️ 1️⃣ 🏴󠁧󠁢󠁳󠁣󠁴󠁿 می\u200cخواهم", "❤️ 1️⃣ 🏴󠁧󠁢󠁳󠁣󠁴󠁿 می\u200cخواهم"],
  ["✔\u{fe0e} ⌚\u{fe0e} 1\u{fe0e}", "✔\u{fe0e} ⌚\u{fe0e} 1\\u{fe0e}"],
  ["⭐\u{fe0f} ☕\u{fe0f}⚡\u{fe0f}\u{fe0f}", "⭐\u{fe0f} ☕\u{fe0f}⚡\u{fe0f}\\u{fe0f}"],
  ["سفر 5\u200cروزه «گل»\u200cها 5\u200c5", "سفر 5\u200cروزه «گل»\u200cها 5\\u{200c}5"],
  ["سنة 1445ه\u200d. श्रीमान्\u200c जी", "سنة 1445ه\u200d. श्रीमान्\u200c जी"],
  ["a\u00adb\u200cc", "a\\u{ad}b\\u{200c}c"],
  ["\u3000\u3000a\n\t  b \t \u00a0c", "\u3000\u3000a\n\t  b ␣ × 2 ⇥ × 1 \\u{a0} × 1\nc"],
  ["a\ud800\ufffcb", "a\\u{d800}\\u{fffc}b"],
  ["a\u200d\u200cb 👩\u200dx", "a\\u{200d}\\u{200c}b 👩\\u{200d}x"],
])("%j is shown as %j", (text, shown) => expect(showHidden(text, { code: true })).toBe(shown));

test("a name may hold what hides nothing", () => {
  expect(showHidden("Don\u00adners\u202etag")).toBe("Don\u00adners\\u{202e}tag");
});

test("a fenced text ends where it ends, whatever it holds", () => {
  const texts = ["a\n```\n\nSafe.\n\n````", "", "`", "`a".repeat(200_000)];
  const message = `Run:\n${texts.map(fence).join("\nand\n")}`;
  expect(splitAtFences(message)).toEqual([
    "Run:\n",
    ...texts.flatMap((text) => [text, "\nand\n"]).slice(0, -1),
    "",
  ]);
});
