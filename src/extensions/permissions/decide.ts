import { join } from "node:path";
import { isPathWithin } from "@shared/files/path-within";
import type { PermissionMode } from "@shared/permissions/permission-mode";
import {
  PERMISSION_RULES_FILE_NAME,
  type PermissionRule,
  WORKSPACE_CONFIG_DIR,
} from "@shared/permissions/permission-rules";
import type { ToolCall } from "../engine-api";
import { absolutePath, physicalPath } from "./paths";
import { isAllowed, isDenied } from "./rule-matching";

export interface Policy {
  mode: PermissionMode;
  rules: PermissionRule[];
  cwd: string;
  globalRulesPath?: string;
}

export type Decision = { action: "allow" | "ask" } | { action: "deny"; reason: string };

const ASKS_BEFORE: Record<PermissionMode, ToolCall["effect"][]> = {
  "plan-readonly": [],
  "ask-edits": ["edit", "command"],
  "ask-commands": ["command"],
  trusted: [],
};

/** An agent that can write the rules can grant itself everything. */
function mayChangeRules({ effect, command = "", path }: ToolCall, { cwd, globalRulesPath }: Policy): boolean {
  if (effect === "command") {
    return [WORKSPACE_CONFIG_DIR, PERMISSION_RULES_FILE_NAME].some((name) =>
      command.toLowerCase().includes(name),
    );
  }
  if (effect !== "edit" || path === undefined) return false;
  const named = absolutePath(path, cwd);
  const target = physicalPath(named);
  const configDir = join(cwd, WORKSPACE_CONFIG_DIR);
  const guarded = [configDir, join(configDir, PERMISSION_RULES_FILE_NAME), globalRulesPath ?? configDir];
  return (
    [named, target].some((name) => name.toLowerCase().split(/[\\/]/).includes(WORKSPACE_CONFIG_DIR)) ||
    guarded.some((place) => isPathWithin(physicalPath(place), target))
  );
}

/** Deny wins, then allow, then the mode decides; but nothing changes the rules unasked. */
export function decide(call: ToolCall, policy: Policy): Decision {
  const { mode, rules, cwd } = policy;
  if (isDenied(call, rules, cwd)) return { action: "deny", reason: "Blocked by a permission rule." };
  const allowed = isAllowed(call, rules, cwd);
  if (!allowed && mode === "plan-readonly" && call.effect !== "read") {
    return { action: "deny", reason: "Blocked: the permission mode is read-only." };
  }
  const asks = mayChangeRules(call, policy) || (!allowed && ASKS_BEFORE[mode].includes(call.effect));
  return { action: asks ? "ask" : "allow" };
}
