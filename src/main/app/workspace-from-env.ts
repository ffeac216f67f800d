import { basename, resolve } from "node:path";
import { readPathKind } from "@main/system/path-kind";
import type { WorkspaceManager } from "@main/workspaces/workspace-manager";
import { ORU_DESKTOP_PRODUCT_NAME } from "@shared/app/product-name";

const WORKSPACE_ENV_VAR = "ORU_DESKTOP_WORKSPACE";

/** Opens the folder that the launcher was given, also where a full disk keeps it from being listed for good. */
export async function applyWorkspaceFromEnv(manager: WorkspaceManager): Promise<void> {
  const given = process.env[WORKSPACE_ENV_VAR];
  if (!given) return;
  const path = resolve(given);
  // A file counts as missing: no engine could ever start in such a workspace.
  if (!(await readPathKind(path)).isDirectory) {
    console.warn(`[${ORU_DESKTOP_PRODUCT_NAME}] ${WORKSPACE_ENV_VAR}=${given} does not exist; ignoring`);
    return;
  }
  const workspace =
    manager.getWorkspaces().find((registered) => registered.path === path) ??
    (await manager.createWorkspace(basename(path) || path, path, { lenient: true }));
  await manager.setActiveWorkspace(workspace.id);
}
