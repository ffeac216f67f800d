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
  return isPathKind(kind) ? (raw.split(/[/\\]/).findLast(Boolean) ?? raw) : raw;
}

function shorten(text: string): string {
  return text.length > MAX_ARG_LEN ? `${text.slice(0, MAX_ARG_LEN - 1)}…` : text;
}

/** "Read config.ts" */
export function toolCallLabel(name: string, argumentsJson: string, t: Translate = pageTranslate): string {
  const kind = toolKind(name);
  if (!kind) return name;
  const arg = extractArg(kind, argumentsJson);
  if (kind === "run" || arg === null) return t(`tools.${kind}.doneWithoutTarget`);
  return t(`tools.${kind}.done`, { target: shorten(displayArg(kind, arg)) });
}

/** Names one call among several. */
export function toolCallSource(name: string, argumentsJson: string, t: Translate = pageTranslate): string {
  const command = toolKind(name) === "run" ? toolCommand(argumentsJson) : null;
  return command ?? toolCallLabel(name, argumentsJson, t);
}

export function toolCallStatus({ isExecuting, isError, result }: ChatToolCall): ToolCallStatus | null {
  if (isExecuting) return "running";
  if (isError) return "error";
  return isError === false || result !== undefined ? "done" : null;
}

export function toolCallStatusLabel(status: ToolCallStatus | null, t: Translate = pageTranslate): string {
  return status ? t(`chat.toolCall.status.${status}`) : "";
}

export function formatRunTime(ms: number): string {
  if (ms < SECOND) return `${Math.floor(ms)}ms`;
  return `${(ms / SECOND).toFixed(ms < 10 * SECOND ? 1 : 0)}s`;
}

/** Two spellings of one path are the same target. */
function toolTarget(kind: ToolKind | null, argumentsJson: string): string | null {
  const arg = extractArg(kind, argumentsJson);
  if (arg === null || !isPathKind(kind)) return arg;
  return arg
    .replace(/[/\\]+/g, "/")
    .replace(/\/$/, "")
    .toLowerCase();
}

/** "Read 3 files, ran a command" */
export function groupTitle(calls: ChatToolCall[], t: Translate): string {
  const buckets = new Map<ToolKind | "other", Set<string | number>>();
  for (const [position, call] of calls.entries()) {
    const kind = toolKind(call.name);
    const targets = buckets.get(kind ?? "other") ?? new Set();
    // A call without a target counts by itself.
    buckets.set(kind ?? "other", targets.add(toolTarget(kind, call.arguments) ?? position));
  }
  return [...buckets]
    .map(([bucket, { size }], index) =>
      t(`tools.${bucket}.${index === 0 ? "summaryFirst" : "summaryNext"}`, { count: size }),
    )
    .join(t("tools.summarySeparator"));
}
