// @vitest-environment happy-dom

import { MessageRow } from "@renderer/chat/list/message-row";
import { exportFileName } from "@renderer/chat/messages/message-actions";
import { MessageBubble } from "@renderer/chat/messages/message-bubble";
import type { PreparedMessage } from "@renderer/chat/messages/message-grouping";
import { CodeLines } from "@renderer/markdown/code/code-lines";
import type { AppState } from "@renderer/store/app-state";
import { useAppStore } from "@renderer/store/app-store";
import type { ChatMessage } from "@renderer/transcript/chat-types";
import { formatRelativeTime } from "@renderer/util/relative-time";
import { formatAttachedFile } from "@shared/chat/untrusted-data";
import { i18n } from "@shared/i18n/translate";
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { setI18n } from "react-i18next";
import { afterEach, expect, test, vi } from "vitest";

setI18n(i18n);
afterEach(cleanup);

const NOW = new Date(2026, 6, 3, 9, 5, 7).getTime();
const line = (role: ChatMessage["role"], content: string, more?: Partial<PreparedMessage>) => ({
  id: "m",
  role,
  content,
  timestamp: NOW,
  ...more,
});
const press = (name: string) => act(async () => fireEvent.click(screen.getByRole("button", { name })));

test("times read in one unit, and name an export", () => {
  const ages = [-5, 44, 45, 119, 3599, 86_399, 86_400, 29 * 86_400, 30 * 86_400];
  expect(ages.map((seconds) => formatRelativeTime(NOW - seconds * 1000, NOW)).join("|")).toBe(
    "just now|just now|1 minute ago|1 minute ago|59 minutes ago|23 hours ago|yesterday|29 days ago|Jun 3, 2026",
  );
  expect(exportFileName(line("assistant", ""))).toBe("oru-desktop-2026-07-03T09-05-07.md");
});

test("a read-only prompt shows its words and the names of its files, and offers only Copy", () => {
  const { container } = render(
    <MessageBubble readOnly message={line("user", `Look${formatAttachedFile("<b>.txt", "secret")}`)} />,
  );
  expect(container.textContent).toBe("<b>.txtLook");
  expect(screen.getAllByRole("button")).toEqual([screen.getByLabelText("Copy")]);
});

test("a message that still waits for the agent offers only Copy and Export", () => {
  render(<MessageBubble message={line("user", "Wait", { unsaid: true })} onRetry={vi.fn()} />);
  expect(screen.getAllByRole("button")).toEqual([
    screen.getByLabelText("Copy"),
    screen.getByLabelText("Export"),
  ]);
});

test("the edit box keeps its text after a refused resend, and sends nothing unchanged", async () => {
  const editAndResend = vi.fn(async () => false);
  useAppStore.setState({ editAndResend });
  render(<MessageBubble message={line("user", "old")} />);
  await press("Edit & resend");
  await press("Send");
  expect(screen.queryByRole("textbox")).toBeNull();

  await press("Edit & resend");
  fireEvent.input(screen.getByRole("textbox"), { target: { value: " new " } });
  fireEvent.keyDown(screen.getByRole("textbox"), { key: "Enter", isComposing: true });
  await press("Send");
  expect(editAndResend.mock.calls).toEqual([["m", "new"]]);
  expect(screen.getByRole<HTMLTextAreaElement>("textbox").value).toBe(" new ");
});

test("whoever edits a prompt goes on behind their words, not behind the attached file", async () => {
  render(<MessageBubble message={line("user", `Look${formatAttachedFile("a.txt", "text")}`)} />);
  await press("Edit & resend");
  expect(screen.getByRole<HTMLTextAreaElement>("textbox").selectionEnd).toBe("Look".length);
});

test("Retry sends a prompt's pictures too, and nothing for half a double click or without one that was not loaded", async () => {
  const sendPrompt = vi.fn(async () => true);
  const picture = { kind: "image", name: "a.png", mimeType: "image/png", data: "AAAA" } as const;
  const messages = [line("user", "See", { attachments: [picture] })];
  useAppStore.setState({ sendPrompt, messages });
  render(<MessageRow message={messages[0]!} live={false} />);
  await press("Retry");
  fireEvent.click(screen.getByRole("button", { name: "Retry" }), { detail: 2 });
  const { mimeType, data } = picture;
  const sent = ["See", { attachments: [picture], images: [{ type: "image", mimeType, data }] }];
  expect(sendPrompt.mock.calls).toEqual([sent]);

  useAppStore.setState({ messages: [line("user", "See", { attachments: [{ ...picture, data: "" }] })] });
  await press("Retry");
  expect(sendPrompt).toHaveBeenCalledOnce();
  expect(useAppStore.getState().messages.at(-1)?.content).toContain('"a.png" is too large');
});

test("a long result is cut, as code and as plain text", async () => {
  const content = `first\n${"x".repeat(30_000)}`;
  for (const [toolFile, length] of [
    ["a.ts", 19_994],
    ["a.sh", 2000],
  ] as const) {
    const { container, unmount } = render(
      <MessageBubble message={line("toolResult", content, { toolName: "read", toolFile })} />,
    );
    await press("first");
    expect(/(x+)\n?…$/.exec(container.textContent)?.[1]).toHaveLength(length);
    unmount();
  }
});

test("markers in streamed text become rows above the prose, and a half-written one stays hidden", () => {
  useAppStore.setState({
    sessionState: { model: { provider: "oru-claude-cli" } } as AppState["sessionState"],
  });
  const content = [
    'Look.[Claude Code · Read #1 {"path":"src/a.ts"}]',
    '[Claude Code · result #1 {"status":"error"}]',
    "[Claude Code · Bash #2][Claude Co",
  ].join("");
  useAppStore.setState({ streamingContent: content });
  const { container } = render(<MessageRow message={line("assistant", "")} live />);
  expect(container.textContent).toBe("Read a.tserrorRan a commandLook.");
});

test("code that grows over several sheets always reads as its text, and ends coloured as a whole", async () => {
  const code = `${"x = 1;\n".repeat(49)}/* a\nb <i>\n*/\n\ny = 2;`;
  const { container, rerender } = render(<CodeLines code="" language="ts" sign="" />);
  const shown = () => [...container.querySelectorAll("[data-gutter] + *")].map((sheet) => sheet.textContent);
  for (const length of [3, 343, 350, code.length]) {
    rerender(<CodeLines code={code.slice(0, length)} language="ts" sign="" />);
    await vi.waitFor(() => expect(shown().join("")).toBe(`${code.slice(0, length)}\n`), 15_000);
  }
  await expect.poll(() => screen.getByText("b <i>").className).toContain("syntax-comment");
});
