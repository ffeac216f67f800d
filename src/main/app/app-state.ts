import type { Shell } from "@main/shell/shell";
import type { ShellWindow } from "@main/shell/window-types";
import type { WorkspaceManager } from "@main/workspaces/workspace-manager";
import type { HostServices } from "./ipc-handlers";
import { createEditorGuard, type EditorGuard } from "./window/editor-guard";

/** What start-up, the window, the menu and the quit share. */
export interface AppState {
  readonly shell: Shell;
  readonly editorGuard: EditorGuard;
  readonly workspaceManager: WorkspaceManager;
  /** Null until the handlers stand; a quit may come earlier. */
  context: HostServices | null;
  mainWindow: ShellWindow | null;
  /** Set once a quit has had its answers; never reset. From then on nothing asks the user any more. */
  isQuitting: boolean;
}

export function createAppState(shell: Shell, workspaceManager: WorkspaceManager): AppState {
  return {
    shell,
    editorGuard: createEditorGuard(),
    workspaceManager,
    context: null,
    mainWindow: null,
    isQuitting: false,
  };
}
