/*
 * Finds what a tool call works on in its JSON arguments, whose key names differ between tools. The
 * key lists hold the accepted spellings, and textsUnder collects the string values in the order of
 * the list, so earlier keys win. The target, the command and the edit blocks are all read through
 * it.
 */
import { isObject, isString } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import type { ChatToolCall } from "./chat-types";
import { hasTarget, isPathKind, type ToolKind, toolKind } from "./tool-kind";

const PATH_ARG_KEYS = ["path", "file", "filename", "file_path", "filepath"];
const TOOL_ARG_KEYS = {
  fetch: ["url", "uri", "href", "link"],
  read: PATH_ARG_KEYS,
  edit: PATH_ARG_KEYS,
  write: PATH_ARG_KEYS,
  search: ["query", "pattern", "text", "search", "q", "regex"],
  list: ["path", "dir", "directory", "location", "folder"],
};
const COMMAND_ARG_KEYS = ["command", "cmd", "script"];
const OLD_TEXT_KEYS = ["oldText", "old_text", "old_string", "oldString", "old_str", "before"];
const NEW_TEXT_KEYS = ["newText", "new_text", "new_string", "newString", "new_str", "after"];

export interface EditBlock {
  oldText: string;
  newText: string;
}

function textsUnder(record: unknown, keys: string[]): string[] {
  return isObject(record) ? keys.map((key) => record[key]).filter(isString) : [];
}

/** What a call works on: a path, a query or an address. */
export function extractArg(kind: ToolKind | null, argumentsJson: string): string | null {
  // Also narrows the type: null and "run" have no key list and can't reach the lookup.
  if (!hasTarget(kind)) return null;
  const texts = textsUnder(parseJson(argumentsJson), TOOL_ARG_KEYS[kind]);
  // Blank values are passed over: reading {"path": " ", "file": "a.ts"} gives "a.ts".
  return texts.map((text) => text.trim()).find(Boolean) ?? null;
}

export function toolCallFile(name: string, argumentsJson: string): string | null {
  const kind = toolKind(name);
  return isPathKind(kind) ? extractArg(kind, argumentsJson) : null;
}

export function toolCommand(argumentsJson: string): string | null {
  return textsUnder(parseJson(argumentsJson), COMMAND_ARG_KEYS).find(Boolean) ?? null;
}

function formatToolCallArgs(argumentsJson: string): string {
  // JSON.stringify returns undefined for undefined, and then the text is kept as it came.
  return JSON.stringify(parseJson(argumentsJson), null, 2) ?? argumentsJson;
}

/**
 * A command is copied as plain text, whatever the tool's name; other calls give their indented
 * arguments.
 */
export function toolCallCopyText(call: ChatToolCall): string {
  return toolCommand(call.arguments) ?? formatToolCallArgs(call.arguments);
}

function editBlockOf(record: unknown): EditBlock[] {
  const [oldText] = textsUnder(record, OLD_TEXT_KEYS);
  const [newText] = textsUnder(record, NEW_TEXT_KEYS);
  // Compared with undefined, because an empty string is a valid side: old "" with new "x" is an
  // insertion.
  return oldText === undefined || newText === undefined ? [] : [{ oldText, newText }];
}

export function parseEdits(argumentsJson: string): EditBlock[] | null {
  const args = parseJson(argumentsJson);
  const listed = isObject(args) && Array.isArray(args.edits) ? args.edits.flatMap(editBlockOf) : [];
  // Entries of "edits" that lack a side are dropped; if none is left, the pair is looked for at
  // the top level of the arguments.
  const blocks = listed.length > 0 ? listed : editBlockOf(args);
  return blocks.length > 0 ? blocks : null;
}

/**
 * Counts whole blocks, not a diff: old "a\nb" and new "a\nc\nd" give 3 added and 2 removed, though
 * "a" is unchanged. An empty side counts 0, where split alone would make it 1.
 */
export function editStats(blocks: EditBlock[]): { added: number; removed: number } {
  const lineCount = (text: string) => (text ? text.split("\n").length : 0);
  return {
    added: blocks.reduce((sum, { newText }) => sum + lineCount(newText), 0),
    removed: blocks.reduce((sum, { oldText }) => sum + lineCount(oldText), 0),
  };
}
