import { existsSync } from "node:fs";
import { restartEngine } from "@main/conversation/engine-restart";
import { loadAppSettings, saveAppSettings } from "@main/settings/settings-store";
import { workspaceRulesPath } from "@main/trust/rules-paths";
import { workspaceTrustStore } from "@main/trust/workspace-trust";
import { requireActiveWorkspace } from "@main/workspaces/active-engine";
import { applyResumePreference } from "@main/workspaces/runtimes/oru-start-options";
import type { WorkspaceManager } from "@main/workspaces/workspace-manager";
import type { OruStartOptions } from "@shared/engine/start-options";
import { pathsEqual } from "@shared/files/path-compare";
import type { WorkspaceRulesStatus } from "@shared/permissions/permission-rules";
import { isLiveRuntime } from "@shared/workspaces/session-runtime";
import { readRulesFile } from "./rules-files";

export async function buildWorkspaceRulesStatus(workspaces: WorkspaceManager): Promise<WorkspaceRulesStatus> {
  const folder = workspaces.getActiveWorkspace()?.path;
  if (!folder) {
    return {
      hasWorkspaceRules: false,
      workspacePath: null,
      acknowledged: false,
      trusted: false,
      hasAllowRules: false,
    };
  }
  const path = workspaceRulesPath(folder);
  const [settings, rules] = await Promise.all([loadAppSettings(), readRulesFile(path).catch(() => [])]);
  return {
    hasWorkspaceRules: existsSync(path),
    workspacePath: folder,
    acknowledged: settings.permissionRulesAckWorkspaces.includes(folder),
    trusted: workspaceTrustStore.isTrusted(folder),
    hasAllowRules: rules.some(({ action }) => action === "allow"),
  };
}

/** The user has seen the folder's rules file, and needn't be told about it again. */
export async function acknowledgeWorkspaceRules(folder: string): Promise<void> {
  const { permissionRulesAckWorkspaces: seen } = await loadAppSettings();
  if (!seen.includes(folder)) await saveAppSettings({ permissionRulesAckWorkspaces: [...seen, folder] });
}

async function restartEnginesOf(workspaces: WorkspaceManager, workspaceId: string, options: OruStartOptions) {
  const restarted = await workspaces.restartLiveSessionRuntimes(workspaceId, options);
  const manager = workspaces.getOruManager(workspaceId);
  if (restarted.length === 0 && manager && isLiveRuntime(manager.getStatus())) {
    await restartEngine(workspaces, manager, options);
  }
}

/** An engine learns the trust only when it starts, so all in the folder restart, also those still starting. */
export async function setActiveWorkspaceTrust(workspaces: WorkspaceManager, trusted: boolean): Promise<void> {
  const { path } = requireActiveWorkspace(workspaces);
  const isChange = trusted !== workspaceTrustStore.isTrusted(path);
  const saved = trusted ? workspaceTrustStore.trust(path) : workspaceTrustStore.revoke(path);
  if (!isChange) return saved;
  // A revocation that can't be saved still holds for this run, so it fails the call only after the restarts.
  await saved.catch(() => {});

  const options = applyResumePreference({ cwd: path }, await loadAppSettings());
  // A linked task that works in place shares its folder with another workspace.
  const inFolder = workspaces.getWorkspaces().filter((workspace) => pathsEqual(workspace.path, path));
  await Promise.all(inFolder.map(({ id }) => restartEnginesOf(workspaces, id, options)));
  return saved;
}
