import { pathsEqual } from "@shared/files/path-compare";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";

/** Null stands for "No project": no workspace at all, or the one of the home folder. */
export function chatProjectSelection(
  activeWorkspace: WorkspaceRecord | null,
  homePath: string,
): WorkspaceRecord | null {
  return activeWorkspace && homePath && pathsEqual(activeWorkspace.path, homePath) ? null : activeWorkspace;
}
