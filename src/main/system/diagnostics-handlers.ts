import type { WorkspaceContext } from "@main/workspaces/workspace-context";
import { collectDiagnostics } from "./diagnostics";

export function registerDiagnosticsHandlers({ handle, shell, workspaceManager }: WorkspaceContext): void {
  handle("diagnostics:get", () => collectDiagnostics(shell.app, workspaceManager));
}
