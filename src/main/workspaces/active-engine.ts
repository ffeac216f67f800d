import { getConfiguredEngineKind, getOruResolution } from "@main/engine/lookup/oru-cli";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import { t } from "@shared/i18n/translate";
import type { WorkspaceManager } from "./workspace-manager";

export function requireActiveWorkspace(workspaces: WorkspaceManager) {
  const workspace = workspaces.getActiveWorkspace();
  if (!workspace) throw new Error(t("errors.workspace.noneActive"));
  return workspace;
}

/** Under "auto" the configured kind is known only after the first search. Should that fail, the next start says why. */
export async function settleConfiguredEngine(): Promise<void> {
  await getOruResolution().catch(() => {});
}

/** The engine the user is looking at, which need not be the configured one. */
export async function activeEngineKind(
  workspaces: Pick<WorkspaceManager, "getActiveOruManager">,
): Promise<AgentEngineKind> {
  const manager = workspaces.getActiveOruManager();
  await settleConfiguredEngine();
  return manager?.getEngineKind() ?? getConfiguredEngineKind();
}
