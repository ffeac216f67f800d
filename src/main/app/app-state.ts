import type { IpcContext } from "@main/ipc/context";
import type { Shell } from "@main/shell/shell";
import type { ShellWindow } from "@main/shell/window-types";
import type { WorkspaceManager } from "@main/workspaces/workspace-manager";
import { createEditorGuard, type EditorGuard } from "./window/editor-guard";

/** What start-up, the window, the menu and the quit share. */
export interface AppState {
  readonly shell: Shell;
  readonly editorGuard: EditorGuard;
  /** This and the context are null until start-up has made them; a quit may come earlier. */
  workspaceManager: WorkspaceManager | null;
  context: IpcContext | null;
  mainWindow: ShellWindow | null;
  /** Set once a quit has passed the editor guard; never reset. */
  isQuitting: boolean;
}

export function createAppState(shell: Shell): AppState {
  return {
    shell,
    editorGuard: createEditorGuard(),
    workspaceManager: null,
    context: null,
    mainWindow: null,
    isQuitting: false,
  };
}
