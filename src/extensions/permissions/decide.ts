import type { PermissionMode } from "@shared/permissions/permission-mode";
import type { PermissionRule } from "@shared/permissions/permission-rules";
import type { ToolCall } from "../engine-api";
import { mayChangePermissions, type Places } from "./guarded-files";
import { isAllowed, isDenied } from "./rule-matching";

export interface Policy extends Places {
  mode: PermissionMode;
  rules: PermissionRule[];
}

export type Decision = { action: "allow" | "ask" } | { action: "deny"; reason: string };

const ASKS_BEFORE: Record<PermissionMode, ToolCall["effect"][]> = {
  "plan-readonly": [],
  "ask-edits": ["edit", "command"],
  "ask-commands": ["command"],
  trusted: [],
};

/** Deny wins, then allow, then the mode decides; but nothing changes the permissions unasked. */
export function decide(call: ToolCall, policy: Policy): Decision {
  const { mode, rules, cwd } = policy;
  if (isDenied(call, rules, cwd)) return { action: "deny", reason: "Blocked by a permission rule." };
  const allowed = isAllowed(call, rules, cwd);
  if (!allowed && mode === "plan-readonly" && call.effect !== "read") {
    return { action: "deny", reason: "Blocked: the permission mode is read-only." };
  }
  const asks = mayChangePermissions(call, policy) || (!allowed && ASKS_BEFORE[mode].includes(call.effect));
  return { action: asks ? "ask" : "allow" };
}
