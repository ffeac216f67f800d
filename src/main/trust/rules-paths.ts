/*
 * Builds the paths of the permission rules: one file in the application's data folder, and one in
 * a configuration folder inside each workspace.
 */
import { join } from "node:path";
import { getGuiDataPath } from "@main/storage/app-data-paths";
import { PERMISSION_RULES_FILE_NAME, WORKSPACE_CONFIG_DIR } from "@shared/permissions/permission-rules";

export function getGlobalPermissionRulesPath(): string {
  return getGuiDataPath(PERMISSION_RULES_FILE_NAME);
}

export function workspaceRulesPath(folder: string): string {
  return join(folder, WORKSPACE_CONFIG_DIR, PERMISSION_RULES_FILE_NAME);
}
