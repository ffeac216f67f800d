import type { WorkspaceRecord } from "@shared/workspaces/workspace";

export function WorkspaceSidebar(_props: { onRenameWorkspace(workspace: WorkspaceRecord): void }) {
  return <aside className="w-64 border-border border-r bg-margin" />;
}
