import type { IpcContext } from "@main/ipc/context";
import { collectDiagnostics } from "./diagnostics";

export function registerDiagnosticsHandlers({ handle, shell, workspaceManager }: IpcContext): void {
  handle("diagnostics:get", () => collectDiagnostics(shell.app, workspaceManager));
}
