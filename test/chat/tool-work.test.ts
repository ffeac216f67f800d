import { isSameStretch, toStretches } from "@renderer/chat/list/stretches";
import { groupToolMessages, prepareChatMessages } from "@renderer/chat/messages/message-grouping";
import { formatRunTime, toolCallLabel, toolCallTitle } from "@renderer/chat/tools/tool-labels";
import { splitReadTruncationNote } from "@renderer/markdown/code/read-truncation-note";
import type { ChatMessage, ChatToolCall } from "@renderer/transcript/chat-types";
import { editStats, parseEdits, toolCallCopyText } from "@renderer/transcript/tool-arguments";
import { t } from "@shared/i18n/translate";
import { expect, test } from "vitest";

const call = (id: string, name: string, args: unknown = {}): ChatToolCall => ({
  id,
  name,
  arguments: JSON.stringify(args),
});
const user = (id: string): ChatMessage => ({ id, role: "user", content: id, timestamp: 1 });
const answer = (id: string, content: string, ...toolCalls: ChatToolCall[]): ChatMessage => ({
  id,
  role: "assistant",
  content,
  timestamp: 1,
  toolCalls,
  model: "m",
});
const result = (toolCallId: string, isError?: boolean): ChatMessage => ({
  id: `${toolCallId}-result`,
  role: "toolResult",
  content: "out",
  timestamp: 1,
  toolCallId,
  isError,
});
const itemsOf = (messages: ChatMessage[], streaming = false) =>
  groupToolMessages(prepareChatMessages(messages), t, streaming);
const keysOf = (messages: ChatMessage[], streaming = false) =>
  itemsOf(messages, streaming).map((item) => (item.kind === "message" ? item.message.id : item.id));

const TURN = [
  user("u"),
  answer("a", "Looking.", call("1", "read")),
  result("1"),
  answer("b", "", call("2", "bash")),
  result("2"),
  answer("c", "Done."),
];

test.for([
  ["web_search", { query: "x".repeat(61) }, `Searched ${"x".repeat(59)}…`],
  ["create_dir", { path: "a/b/" }, "Created b"],
  ["LS", { path: "/" }, "Listed /"],
  ["read", { path: " ", file_path: "C:\\src\\x.ts" }, "Read x.ts"],
  ["read", ["a.ts"], "Read a file"],
  ["read", { path: "$t(common.copy) {{count}}" }, "Read $t(common.copy) {{count}}"],
  ["bash", { command: "ls" }, "Ran a command"],
  ["constructor", {}, "constructor"],
] as const)("labels %s %j", ([name, args, label]) => {
  expect(toolCallLabel(name, JSON.stringify(args))).toBe(label);
});

test("a call that failed or still runs is named by what it is to do", () => {
  const failed = (name: string, args: unknown) => toolCallTitle({ ...call("1", name, args), isError: true });
  expect(failed("write", { path: "docs/a.md" })).toBe("Write file: a.md");
  expect(failed("bash", { command: "ls" })).toBe("Run command");
  expect(failed("ask", {})).toBe("ask");
  expect(toolCallTitle({ ...call("1", "bash"), isExecuting: true })).toBe("Run command");
});

test("reads edits, commands, run times and a read's footer", () => {
  const blocks = parseEdits(JSON.stringify({ edits: [{ oldText: "x" }], old_str: "", after: "a\nb\n" }));
  expect(editStats(blocks!)).toEqual({ added: 3, removed: 0 });
  expect(parseEdits("{")).toBeNull();
  expect(toolCallCopyText(call("1", "bash", { command: "", cmd: " ls" }))).toBe(" ls");
  expect(toolCallCopyText({ id: "1", name: "x", arguments: "{half" })).toBe("{half");
  expect([999, 1000, 9999, 10_000].map(formatRunTime)).toEqual(["999ms", "1.0s", "10.0s", "10s"]);
  expect(splitReadTruncationNote("a\n\n[1 more line in file]\n\n")).toEqual({
    code: "a",
    note: "[1 more line in file]",
  });
  expect(splitReadTruncationNote("[2 more lines in files]").note).toBeNull();
});

test("tool work folds between the prose, but not alone and not while its turn runs", () => {
  expect(keysOf(TURN)).toEqual(["u", "a", "group-a::tools", "c"]);
  expect(keysOf(TURN, true)).toEqual(["u", "a", "a::tools", "1-result", "b", "2-result", "c"]);
  expect(keysOf([...TURN, user("v")], true)).toContain("group-a::tools");
  expect(keysOf(TURN.slice(3))).toEqual(["b", "2-result", "c"]);
});

test("what was typed into a running turn stands below its live answer, and folds none of its work", () => {
  const unsaid: ChatMessage = { ...user("v"), unsaid: true };
  const rows = toStretches(itemsOf([...TURN, unsaid], true), "live").flatMap((stretch) => stretch.rows);
  expect(rows.map(({ key }) => key)).toEqual([...keysOf(TURN, true), "live", "v"]);
});

test("a group's title counts distinct targets", () => {
  const calls = [
    call("1", "read", { path: "SRC\\a.ts" }),
    call("2", "read", { path: "src/a.ts" }),
    call("3", "bash"),
    call("4", "bash"),
    call("5", "ask"),
  ];
  expect(itemsOf([answer("a", "", ...calls)])).toMatchObject([
    { title: "Read a file, ran 2 commands, ran a tool" },
  ]);
  const blocked = calls.map((each) => ({ ...each, isError: each.id !== "3" }));
  expect(itemsOf([answer("a", "", ...blocked)])).toMatchObject([
    { title: "2 files not read, 1 command failed, 1 tool failed, ran a command" },
  ]);
});

test("an edit's result shows on its call, any other in a row that names its call", () => {
  const read = call("2", "read", { path: "a.ts" });
  expect(
    prepareChatMessages([answer("a", "", call("1", "edit"), read), result("1", true), result("2")]),
  ).toMatchObject([
    {
      toolCalls: [
        { result: "out", isError: true },
        { result: undefined, isError: false },
      ],
    },
    { toolName: "read", toolFile: "a.ts", toolCallArguments: read.arguments },
  ]);
});

test("a new message redraws no earlier stretch, and folding moves no text to another", () => {
  const [before] = toStretches(itemsOf(TURN));
  const [after] = toStretches(itemsOf([...TURN, user("v")], true));
  expect(isSameStretch(before!, after!)).toBe(true);
  expect(before!.rows.map(({ sameSpeaker }) => sameSpeaker)).toEqual([false, false, true, true]);

  const long = [
    user("u"),
    ...Array.from({ length: 9 }, (_, n) =>
      answer(`a${n}`, "So.", call(`x${n}`, "read"), call(`y${n}`, "read")),
    ),
  ];
  const stretchKeys = (streaming: boolean) => toStretches(itemsOf(long, streaming)).map(({ key }) => key);
  expect(stretchKeys(true)).toEqual(["u", "a3", "a7"]);
  expect(stretchKeys(false)).toEqual(stretchKeys(true));
  // The live answer already begins the stretch that it will begin as a message.
  expect(toStretches(itemsOf(long.slice(0, 4), true), "a3").map(({ key }) => key)).toEqual(["u", "a3"]);
});
