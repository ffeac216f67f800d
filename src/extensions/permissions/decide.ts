import type { PermissionMode } from "@shared/permissions/permission-mode";
import type { PermissionRule } from "@shared/permissions/permission-rules";
import type { ToolCall } from "../tool-call";
import { mayChangePermissions, mayPlantCode, mayReachBeyondProject, type Places } from "./guarded-files";
import { onlyReads } from "./reading-commands";
import { denialOf, isAllowed } from "./rule-matching";

export interface Policy extends Places {
  mode: PermissionMode;
  rules: PermissionRule[];
  workspaceTrusted?: boolean;
  /** Why a rules file can't be read. Its denials are missing from `rules`. */
  rulesError?: string;
}

type Decision = { action: "allow" | "ask" } | { action: "deny"; reason: string };

type Effect = ToolCall["effect"];

const ASKS_BEFORE: Record<PermissionMode, Effect[]> = {
  "plan-readonly": [],
  "ask-edits": ["edit", "command"],
  "ask-commands": ["command"],
  trusted: [],
};

const BLOCKED_WHEN_READ_ONLY: Effect[] = ["edit", "command", "external"];

/**
 * Deny wins, then allow, then the mode decides; but nothing changes the permissions unasked,
 * and nothing at all runs unasked while a denial may be missing.
 */
export function decide(call: ToolCall, policy: Policy): Decision {
  const { mode, rules, rulesError, cwd } = policy;
  const reason = denialOf(call, rules, cwd);
  if (reason) return { action: "deny", reason };

  // Such edits are as good as a command. Those that plant code no rule for edits allows.
  const plantsCode = mayPlantCode(call, policy);
  const effect = plantsCode || mayReachBeyondProject(call, policy) ? "command" : call.effect;
  const allowed = !plantsCode && isAllowed(call, rules, cwd);
  if (!allowed && mode === "plan-readonly" && BLOCKED_WHEN_READ_ONLY.includes(effect)) {
    return { action: "deny", reason: "Blocked: the permission mode is read-only." };
  }
  // This mode asks about commands only since they may edit.
  const isHarmless = mode === "ask-edits" && call.effect === "command" && onlyReads(call, policy);
  const asks =
    rulesError !== undefined ||
    call.isUnclear ||
    mayChangePermissions(call, policy) ||
    (!allowed && !isHarmless && ASKS_BEFORE[mode].includes(effect));
  return { action: asks ? "ask" : "allow" };
}
