/*
 * Puts the agent's tool calls before the permission policy and turns each decision into the
 * guard's answer: null lets the call run, a string refuses it with that reason. Mode, paths and
 * trust are taken from the environment once, at set-up.
 */
import { dirname } from "node:path";
import { fileURLToPath } from "node:url";
import { PERMISSION_ENV, PERMISSION_READY_COMMAND } from "@shared/permissions/permission-gate";
import { DEFAULT_PERMISSION_MODE, isPermissionMode } from "@shared/permissions/permission-mode";
import { defineExtension } from "./engine-api";
import { approvalPrompt } from "./permissions/approval-prompt";
import { decide } from "./permissions/decide";
import { loadEffectiveRules } from "./permissions/effective-rules";
import { taskFolders } from "./repo-map";

// Read by the agent, so not translated.
const DENIED_BY_USER = "Denied by the user.";

export default defineExtension((engine) => {
  const { env } = process;
  const namedMode = env[PERMISSION_ENV.mode];
  const mode = isPermissionMode(namedMode) ? namedMode : DEFAULT_PERMISSION_MODE;
  const globalRulesPath = env[PERMISSION_ENV.rulesPath];
  // Exactly "1" counts; unset, "0" or "true" all mean untrusted.
  const workspaceTrusted = env[PERMISSION_ENV.workspaceTrusted] === "1";
  const sourceFolder = env[PERMISSION_ENV.sourceFolder];
  const cwd = process.cwd();
  const extensionsDir = dirname(fileURLToPath(import.meta.url));

  engine.guardToolCalls(async (call) => {
    // Loaded at every call, so that an edit of the rules counts at once.
    const { rules, error } = loadEffectiveRules(cwd, globalRulesPath, { workspaceTrusted, sourceFolder });
    const places = { cwd, taskFolders: taskFolders(), globalRulesPath, extensionsDir };
    // Unreadable rules don't end the check here. Their error travels in the policy, where `decide`
    // asks about any call it doesn't deny.
    const policy = { mode, rules, rulesError: error, workspaceTrusted, ...places };
    const decision = decide(call, policy);
    if (decision.action !== "ask") return decision.action === "deny" ? decision.reason : null;
    const { title, message } = approvalPrompt(call, policy, env);
    // Anything but a plain true from the engine's dialog refuses the call, and so does a dialog
    // that throws, since `guardToolCalls` turns errors into a block.
    return (await engine.confirm(title, message)) ? null : DENIED_BY_USER;
  });

  // Last: to the host, this command means that the guard stands.
  engine.addCommand(PERMISSION_READY_COMMAND, () => {});
});
