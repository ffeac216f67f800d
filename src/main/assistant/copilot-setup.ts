import type { OruCli } from "@main/engine/lookup/oru-cli";
import type { CopilotSetup } from "@shared/assistant/copilot";
import type { AppSettings } from "@shared/settings/default-settings";

/** The assistant has an engine and a model of its own, whatever the user's agents run on. */
export const COPILOT_ENGINE = {
  oruEngine: "quon",
  defaultProvider: "deepseek",
  defaultModel: "deepseek-flash",
} as const;

export function copilotModelSettings(settings: AppSettings): AppSettings & typeof COPILOT_ENGINE {
  return { ...settings, ...COPILOT_ENGINE };
}

/** Whether the engine can be started; nothing is said of its model and keys. */
export function copilotSetup({ kind, found, useNode, nodeFound, failureReason }: OruCli): {
  error: Exclude<CopilotSetup["error"], "authentication">;
} {
  if (kind !== "quon") return { error: "unavailable" };
  return { error: !found || (useNode && !nodeFound) || failureReason ? "runtime" : null };
}
