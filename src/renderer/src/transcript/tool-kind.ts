import { RUNS_COMMANDS } from "@shared/permissions/command-tools";

export type ToolKind = "run" | "search" | "fetch" | "edit" | "write" | "list" | "read";

/** The first match decides, so "web_search" searches and "create_dir" writes. */
const KIND_RULES: [ToolKind, RegExp][] = [
  ["run", RUNS_COMMANDS],
  ["search", /search|grep|find/],
  ["fetch", /web|fetch|http|url/],
  ["edit", /edit|replace|patch/],
  ["write", /write|create/],
  ["list", /list|^ls|tree|dir/],
  ["read", /read|view|cat|file/],
];

export function toolKind(name: string): ToolKind | null {
  const lowered = name.toLowerCase();
  return KIND_RULES.find(([, rule]) => rule.test(lowered))?.[0] ?? null;
}

export function hasTarget(kind: ToolKind | null): kind is Exclude<ToolKind, "run"> {
  return kind !== null && kind !== "run";
}

export function isPathKind(kind: ToolKind | null): boolean {
  return kind === "read" || kind === "edit" || kind === "write" || kind === "list";
}

/** Such a result shows on its call, never as a row of its own. */
export function resultFoldsIntoBadge(name: string): boolean {
  const kind = toolKind(name);
  return kind === "edit" || kind === "write";
}
