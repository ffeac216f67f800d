/*
 * Turns raw engine messages into chat messages and checks what is kept, joined, hidden or left
 * out. For one provider, tool calls also stand in the text as markers; parseAgentMessage gathers
 * them with the native calls, and splitClaudeCliMarkers is tried alone on whole, cut and malformed
 * ones. The last test takes a history through marking and then settling, and compares by identity,
 * since steps that change nothing must hand back the same array.
 */
import type { ChatMessage } from "@renderer/transcript/chat-types";
import { splitClaudeCliMarkers } from "@renderer/transcript/claude-cli-markers";
import { parseAgentMessage } from "@renderer/transcript/message-parsing";
import {
  markUnansweredToolCallsRunning,
  settleRunningToolCall,
} from "@renderer/transcript/reattached-tool-calls";
import { parseTimestamp } from "@renderer/transcript/timestamp";
import { describe, expect, test } from "vitest";

const CLI = "oru-claude-cli";
/**
 * Leaves the marker open. A caller that wants a whole one passes the closing bracket itself, which
 * lets the tests cut it off anywhere.
 */
const marker = (inside: string) => `[Claude Code · ${inside}`;

describe("an engine's message", () => {
  test("from the user has its text and its numbered images", () => {
    const image = { type: "image", mimeType: "image/png", data: "AA" };
    // The image without data and the null are skipped and not counted, so the last image is number
    // 2 although it is the third image block.
    const content = [
      { type: "text", text: "look" },
      { type: "image" },
      { ...image, name: "a.png" },
      image,
      null,
    ];
    expect(parseAgentMessage({ role: "user", id: 42, content })).toMatchObject({
      id: "42",
      content: "look",
      attachments: [{ name: "a.png" }, { kind: "image", name: "Image 2", data: "AA" }],
    });
    expect(parseAgentMessage({ role: "user", content: "plain" })).toMatchObject({
      content: "plain",
      attachments: undefined,
    });
  });

  test("from the assistant joins its blocks, with native calls before those of markers", () => {
    // The marker comes before the native call here, yet c1 is listed first. The marker has no id
    // and gets one made from a count that starts at 0, and the call without arguments gets an
    // empty object.
    const content = [
      { type: "thinking", thinking: "a" },
      { type: "text", text: `One${marker("Read]")}` },
      { type: "toolCall", id: "c1", name: "edit" },
      { type: "thinking", thinking: "b" },
      { type: "text", text: " two" },
    ];
    expect(
      parseAgentMessage({ role: "assistant", provider: CLI, stopReason: "aborted", content }),
    ).toMatchObject({
      content: "One two",
      thinking: "ab",
      stopped: true,
      toolCalls: [
        { id: "c1", arguments: "{}" },
        { id: "claude-cli-0", name: "Read" },
      ],
    });
    // Unlike a user's message, one from the assistant takes its text only from blocks, so a bare
    // string leaves it empty.
    expect(parseAgentMessage({ role: "assistant", content: "text" })).toMatchObject({
      content: "",
      thinking: undefined,
    });
  });

  test.each([null, "text", [], { role: "system", content: "x" }])("%j is none", (value) => {
    expect(parseAgentMessage(value)).toBeUndefined();
  });
});

test("times may be seconds, milliseconds or dates", () => {
  const times = [1_700_000_000, "1700000000", 1_700_000_000_000, "2023-11-14T22:13:20Z"].map(parseTimestamp);
  // All four are the same moment, so the set has a single entry.
  expect(new Set(times)).toEqual(new Set([1_700_000_000_000]));
  // Taken before parsing, because an unreadable time becomes the current one.
  const start = Date.now();
  for (const value of ["soon", " ", undefined, Number.NaN])
    expect(parseTimestamp(value)).toBeGreaterThanOrEqual(start);
});

describe("tool markers", () => {
  test("a call takes the outcome of its result marker", () => {
    // The path holds a brace and an escaped quote, so the end of the arguments cannot be found by
    // the first } or quote. The shared #t1 ties the result to its call.
    const text = `Checking ${marker('Read #t1 {"path":"a}\\".md"}]')} done ${marker('result #t1 {"summary":"ok"}]')}`;
    expect(splitClaudeCliMarkers(text, CLI)).toEqual({
      content: "Checking  done ",
      toolCalls: [{ id: "t1", name: "Read", arguments: '{"path":"a}\\".md"}', result: "ok", isError: false }],
    });
    // Another provider's text may contain the same words and must stay as it is.
    expect(splitClaudeCliMarkers(text, "other")).toEqual({ content: text, toolCalls: [] });
  });

  test.each(["", "Read", "Read ", "Read #", "Read #t1", 'Read #t1 {"a":', "Read {}"])(
    "one cut off at %j is hidden",
    (inside) => {
      expect(splitClaudeCliMarkers(`Text${marker(inside)}`, CLI).content).toBe("Text");
    },
  );

  // A marker that cannot be read stays visible, but must not keep the one after it from being
  // found.
  test.each(["]", "Read [1]]", "Read {bad}]", "Read {} x]"])("the malformed %j stays text", (inside) => {
    const split = splitClaudeCliMarkers(marker(inside) + marker("Next]"), CLI);
    expect(split).toMatchObject({ content: marker(inside), toolCalls: [{ name: "Next" }] });
  });

  // While streaming, the rest of the prefix may still come. Without the flag the text is final,
  // and its end is shown.
  test("the start of a prefix is hidden only while streaming", () => {
    expect(splitClaudeCliMarkers("A [Claude Co", CLI, true).content).toBe("A ");
    expect(splitClaudeCliMarkers("A [Claude Co", CLI).content).toBe("A [Claude Co");
  });
});

test("only the current turn's unanswered calls run in a rejoined history, until they are settled", () => {
  const line = (more: Partial<ChatMessage>): ChatMessage => ({
    id: "",
    role: "assistant",
    content: "",
    timestamp: 0,
    ...more,
  });
  const calling = (...ids: string[]) =>
    line({ toolCalls: ids.map((id) => ({ id, name: "read", arguments: "{}" })) });
  // The user's line begins the current turn. The call old before it has no answer either, but is
  // left alone, and c1 has its result, so only c2 can be running.
  const history = [
    calling("old"),
    line({ role: "user" }),
    calling("c1", "c2"),
    line({ role: "toolResult", toolCallId: "c1" }),
  ];

  const marked = markUnansweredToolCallsRunning(history);
  // Lines that do not change keep their identity.
  expect(marked[0]).toBe(history[0]);
  expect(marked[2]?.toolCalls?.map(({ isExecuting }) => isExecuting)).toEqual([undefined, true]);
  expect(markUnansweredToolCallsRunning(marked)).toBe(marked);
  // c1 is not running, so there is nothing to settle.
  expect(settleRunningToolCall(marked, "c1", false)).toBe(marked);
  expect(settleRunningToolCall(marked, "c2", true)[2]?.toolCalls?.[1]).toMatchObject({
    isExecuting: false,
    isError: true,
  });
});
