/*
 * Questions a running engine with two RPC commands and throws a CopilotFailure at the first answer
 * that does not fit. The state comes first and settles the tools and the model; the command list
 * comes second and must contain the policy command. Returning without a throw is the only sign of
 * success.
 */
import type { OruRpcManager } from "@main/engine/oru-rpc-manager";
import { ASSISTANT_POLICY_COMMAND } from "@shared/assistant/workspace-reads";
import { isString } from "@shared/util/guards";
import { listOf, recordOf } from "@shared/util/loose";
import { CopilotFailure } from "./copilot-failure";
import { isNonChatModel } from "./model-errors";

/** Fails unless a started engine offers exactly the allowed tools, and runs under the assistant's policy. */
export async function proveEngine(
  runtime: Pick<OruRpcManager, "sendCommand">,
  allowed: ReadonlySet<string>,
): Promise<void> {
  const state = await runtime.sendCommand({ type: "get_state" });
  const { dumpTools, model } = recordOf(state.data);
  // A failed command counts as a breach of policy too, so an engine that cannot state its tools is
  // refused.
  if (!state.success || !isExactly(allowed, dumpTools)) throw new CopilotFailure("policy");
  if (isNonChatModel(model)) throw new CopilotFailure("modelConfiguration");

  const catalog = await runtime.sendCommand({ type: "get_available_commands" });
  const commands = listOf(recordOf(catalog.data).commands);
  const hasPolicy = commands.some((command) => recordOf(command).name === ASSISTANT_POLICY_COMMAND);
  if (!catalog.success || !hasPolicy) throw new CopilotFailure("policy");
}

function isExactly(allowed: ReadonlySet<string>, tools: unknown): boolean {
  if (!Array.isArray(tools) || tools.length !== allowed.size) return false;
  const names = tools.map((tool) => recordOf(tool).name);
  // The count of distinct names catches duplicates: for allowed {a, b} the tools [a, a] have the
  // right length, but b is absent.
  return new Set(names).size === allowed.size && names.every((name) => isString(name) && allowed.has(name));
}
