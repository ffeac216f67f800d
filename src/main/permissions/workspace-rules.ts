import { existsSync } from "node:fs";
import { loadAppSettings, saveAppSettings } from "@main/settings/settings-store";
import { workspaceRulesPath } from "@main/trust/rules-paths";
import { workspaceTrustStore } from "@main/trust/workspace-trust";
import { requireActiveWorkspace } from "@main/workspaces/active-engine";
import type { WorkspaceManager } from "@main/workspaces/workspace-manager";
import { pathsEqual } from "@shared/files/path-compare";
import type { WorkspaceRulesStatus } from "@shared/permissions/permission-rules";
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

/** An engine learns the trust only when it starts, so all in the folder restart that aren't in the middle of a turn. */
export async function setActiveWorkspaceTrust(workspaces: WorkspaceManager, trusted: boolean): Promise<void> {
  const { path } = requireActiveWorkspace(workspaces);
  const isChange = trusted !== workspaceTrustStore.isTrusted(path);
  const saved = trusted ? workspaceTrustStore.trust(path) : workspaceTrustStore.revoke(path);
  if (!isChange) return saved;
  // A revocation that can't be saved still holds for this run, so it fails the call only after the restarts.
  await saved.catch(() => {});

  // A linked task that works in place shares its folder with another workspace.
  const inFolder = workspaces.getWorkspaces().filter((workspace) => pathsEqual(workspace.path, path));
  await Promise.all(
    inFolder.flatMap(({ id }) => workspaces.tabs.inWorkspace(id)).map((tab) => tab.renewEngine()),
  );
  return saved;
}
