import type { WorkspaceContext } from "@main/workspaces/workspace-context";
import type { WorkspaceTerminals } from "./workspace-terminals";

export function registerTerminalHandlers({
  handle,
  broadcast,
  workspaceManager,
  terminalService,
}: WorkspaceContext & { terminalService: WorkspaceTerminals }): void {
  function requireWorkspace(workspaceId: string) {
    const workspace = workspaceManager.getWorkspace(workspaceId);
    if (!workspace) throw new Error("Unknown terminal workspace");
    return workspace;
  }

  handle("terminal:start", (workspaceId, size) =>
    terminalService.start(
      workspaceId,
      { cwd: requireWorkspace(workspaceId).path, ...size },
      (data) => broadcast("event:terminal-data", { workspaceId, data }),
      (exit) => broadcast("event:terminal-exit", { ...exit, workspaceId }),
    ),
  );
  handle("terminal:input", (workspaceId, data) =>
    terminalService.write(requireWorkspace(workspaceId).id, data),
  );
  handle("terminal:resize", (workspaceId, { cols, rows }) =>
    terminalService.resize(requireWorkspace(workspaceId).id, cols, rows),
  );
  handle("terminal:stop", (workspaceId) => terminalService.stop(workspaceId));
}
