/*
 * Turns tool calls into the words shown for them. Names are first mapped to a kind, which selects
 * the translation, and a name without a kind is mostly shown as it is. toolCallStatus decides
 * between the wording for a finished call and that for an attempt, and groupTitle condenses
 * several calls into one line.
 */
import type { ChatToolCall } from "@renderer/transcript/chat-types";
import { extractArg, toolCommand } from "@renderer/transcript/tool-arguments";
import { isPathKind, type ToolKind, toolKind } from "@renderer/transcript/tool-kind";
import { t as pageTranslate, type Translate } from "@shared/i18n/translate";

const MAX_ARG_LEN = 60;
const SECOND = 1000;

export type ToolCallStatus = "running" | "error" | "done";

/** "Read file" */
export function toolLabel(name: string, t: Translate = pageTranslate): string {
  const kind = toolKind(name);
  return kind ? t(`tools.${kind}.label`) : name;
}

function displayArg(kind: ToolKind, raw: string): string {
  // Only the last part of a path is shown. Empty parts are skipped, so "src/lib/" gives "lib", and
  // "/" falls back to itself.
  return isPathKind(kind) ? (raw.split(/[/\\]/).findLast(Boolean) ?? raw) : raw;
}

function shorten(text: string): string {
  // The ellipsis counts towards the limit: 61 characters become 59 and the ellipsis.
  return text.length > MAX_ARG_LEN ? `${text.slice(0, MAX_ARG_LEN - 1)}…` : text;
}

/** "Read config.ts" */
export function toolCallLabel(name: string, argumentsJson: string, t: Translate = pageTranslate): string {
  const kind = toolKind(name);
  if (!kind) return name;
  const arg = extractArg(kind, argumentsJson);
  // A command is left out of this label even when it is known.
  if (kind === "run" || arg === null) return t(`tools.${kind}.doneWithoutTarget`);
  return t(`tools.${kind}.done`, { target: shorten(displayArg(kind, arg)) });
}

/** What a call did; while it runs, or once it has failed, what it is to do: "Write file: config.ts" */
export function toolCallTitle(call: ChatToolCall, t: Translate = pageTranslate): string {
  const { name, arguments: args } = call;
  const status = toolCallStatus(call);
  // A call whose status is null is also worded as done.
  if (status !== "error" && status !== "running") return toolCallLabel(name, args, t);
  const kind = toolKind(name);
  const arg = extractArg(kind, args);
  const label = toolLabel(name, t);
  return kind && arg !== null ? t("tools.attempt", { label, target: shorten(displayArg(kind, arg)) }) : label;
}

/** Names one call among several. */
export function toolCallSource(name: string, argumentsJson: string, t: Translate = pageTranslate): string {
  const command = toolKind(name) === "run" ? toolCommand(argumentsJson) : null;
  return command ?? toolCallLabel(name, argumentsJson, t);
}

export function toolCallStatus({ isExecuting, isError, result }: ChatToolCall): ToolCallStatus | null {
  if (isExecuting) return "running";
  if (isError) return "error";
  // Either sign is enough: isError set to false, or a result, even an empty one. With neither, the
  // status stays unknown.
  return isError === false || result !== undefined ? "done" : null;
}

export function toolCallStatusLabel(status: ToolCallStatus | null, t: Translate = pageTranslate): string {
  return status ? t(`chat.toolCall.status.${status}`) : "";
}

export function formatRunTime(ms: number): string {
  if (ms < SECOND) return `${Math.floor(ms)}ms`;
  // 1500 gives "1.5s" and 12400 gives "12s".
  return `${(ms / SECOND).toFixed(ms < 10 * SECOND ? 1 : 0)}s`;
}

/** Two spellings of one path are the same target. */
function toolTarget(kind: ToolKind | null, argumentsJson: string): string | null {
  const arg = extractArg(kind, argumentsJson);
  if (arg === null || !isPathKind(kind)) return arg;
  // "src/Lib/a.ts" and "src\lib\a.ts" both become "src/lib/a.ts". The result serves for comparing,
  // not for display.
  return arg
    .replace(/[/\\]+/g, "/")
    .replace(/\/$/, "")
    .toLowerCase();
}

/** "2 edits failed, read 3 files, ran a command": beside an open file, little more than the first is in sight. */
export function groupTitle(calls: ChatToolCall[], t: Translate): string {
  // Successes count distinct targets, failures count calls: one file read three times counts once,
  // but three failed reads count as three. Calls still running, or without a status, go with the
  // successes.
  const done = new Map<ToolKind | "other", Set<string | number>>();
  const failed = new Map<ToolKind | "other", number>();
  for (const [position, call] of calls.entries()) {
    const kind = toolKind(call.name);
    const bucket = kind ?? "other";
    if (toolCallStatus(call) === "error") {
      failed.set(bucket, (failed.get(bucket) ?? 0) + 1);
    } else {
      // A call without a target counts by itself.
      const target = toolTarget(kind, call.arguments) ?? position;
      done.set(bucket, (done.get(bucket) ?? new Set()).add(target));
    }
  }
  const failures = [...failed].map(([bucket, count]) => t(`tools.${bucket}.failed`, { count }));
  // Only a success that opens the whole title takes the "first" wording; after any failure, even
  // the success at index 0 takes the "next" one.
  const successes = [...done].map(([bucket, { size }], index) =>
    t(`tools.${bucket}.${index + failures.length === 0 ? "summaryFirst" : "summaryNext"}`, { count: size }),
  );
  return [...failures, ...successes].join(t("tools.summarySeparator"));
}
