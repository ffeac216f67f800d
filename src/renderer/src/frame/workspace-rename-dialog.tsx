import type { WorkspaceRecord } from "@shared/workspaces/workspace";

export function WorkspaceRenameDialog(_props: { workspace: WorkspaceRecord; close(): void }) {
  return null;
}
