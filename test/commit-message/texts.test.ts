import { summarizeDiffForPrompt } from "@main/commit-message/commit-message-prompt";
import { normalizeCommitSubject, readCommitSubject } from "@main/commit-message/commit-subject";
import { expect, test } from "vitest";

const patch = (name: string, body: string) => `diff --git a/${name} b/${name}\nindex 1..2 100644\n${body}`;

test("a diff that fits goes whole, behind its file list and without binary payloads", () => {
  const text = patch("a.txt", "@@ -1 +1 @@\n+diff --git a/x b/x\n");
  expect(summarizeDiffForPrompt(text + patch("b.png", "GIT binary patch\nliteral 3\nKcmZ\n\n"), 1000)).toBe(
    `Changed files (2):\na.txt\nb.png\n\n${text}${patch("b.png", "Binary file changed\n")}`,
  );
});

test("a huge file is cut at a line, by bytes, and leaves room for the next", () => {
  const small = patch("small.txt", "+line\n".repeat(300));
  const summary = summarizeDiffForPrompt(patch("huge.txt", "+好好好\n".repeat(20_000)) + small, 120_000);
  expect(Buffer.byteLength(summary)).toBeGreaterThan(60_000);
  expect(Buffer.byteLength(summary)).toBeLessThan(62_000);
  expect(summary).toContain(`+好好好\n${small}\n[Diff shortened to fit.`);
});

test.each([
  ["```text\r\nFix login\r\n```", "Fix login"],
  ["Subject: Fix login\n\nBecause it broke.", "Fix login"],
  ["- **Fix\tlogin\u001b**", "Fix login"],
  ['Commit  message : "Fix login"', "Fix login"],
  ["#12 Fix login", "#12 Fix login"],
  ["word ".repeat(40), "word ".repeat(24).trim()],
  [`a ${"x".repeat(130)}`, `a ${"x".repeat(118)}`],
  [`a${"🙂".repeat(70)}`, `a${"🙂".repeat(59)}`],
])("the answer %j becomes one clean line", (answer, subject) => {
  expect(normalizeCommitSubject(answer)).toBe(subject);
});

const ended = (message: object) => ({ type: "message_end", message: { role: "assistant", ...message } });

test("the last finished answer counts, and only its text", () => {
  const content = [
    { type: "thinking", text: "Hm" },
    { type: "text", text: "Fix " },
    { type: "text", text: "it" },
  ];
  const end = { type: "agent_end", messages: [{ role: "user", content: "diff" }] };
  expect(readCommitSubject([ended({ content: "Early" }), ended({ content }), end])).toBe("Fix it");
});

test.each([
  ["no assistant message", { role: "user", content: "Fix" }],
  ["incomplete assistant answer", { content: "Fix", stopReason: "aborted" }],
  ["unexpected tool call", { content: [{ type: "toolCall" }] }],
  ["empty answer", { content: '""' }],
])("there is no subject with: %s", (reason, message) => {
  expect(() => readCommitSubject([ended(message)])).toThrow(expect.objectContaining({ reason }));
});
