import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { quietly } from "../quietly";
import type { Store } from "../store";
import { type ActivationOptions, activateWorkspace, inShownWorkspace } from "./activation";
import { changeWorkspaceFolder, chooseWorkspaceFolder, renameWorkspace } from "./edit-workspace";
import { openFolderAsWorkspace, workspaceWithFolder } from "./open-folder";
import { removeWorkspace } from "./remove-workspace";
import { createRulesNotice } from "./rules-notice";

/** The page's mirror of the host's workspaces. A failure becomes a line of the chat, or nothing. */
export interface WorkspaceSlice {
  /** Most recently active first. */
  workspaces: WorkspaceRecord[];
  workspacesLoaded: boolean;
  activeWorkspace: WorkspaceRecord | null;

  loadWorkspaces(): Promise<void>;
  /** True when the workspace is now active. The engine left behind keeps working. */
  activateWorkspace(workspaceId: string, options?: ActivationOptions): Promise<boolean>;
  /**
   * For a call that changes whichever workspace or engine the host has active. The host leaves a workspace before
   * the page does: when another one is just opening, the call is not made, and the result is undefined.
   */
  inShownWorkspace<Reply>(call: () => Promise<Reply>): Promise<Reply | undefined>;
  /**
   * The folder's workspace, made if there is none, by default under the folder's name. It doesn't become active,
   * unless it is the first. Undefined when it can't be made.
   */
  workspaceWithFolder(folder: string, name?: string): Promise<WorkspaceRecord | undefined>;
  /** Activates the folder's workspace, new or known: checks that it is a folder, and brings the chat forward. */
  openFolderAsWorkspace(folder: string): Promise<boolean>;
  /** True when the host holds the new name. */
  renameWorkspace(workspaceId: string, name: string): Promise<boolean>;
  changeWorkspaceFolder(workspaceId: string, folder: string): Promise<void>;
  /** The same with a folder that the user picks. */
  chooseWorkspaceFolder(workspaceId: string): Promise<void>;
  /** Asks first. */
  removeWorkspace(workspaceId: string): Promise<void>;
  /** Tells the user, once per folder, that the workspace has permission rules of its own. */
  maybeWarnWorkspacePermissionRules(): Promise<void>;
}

export const createWorkspaceSlice = (store: Store): WorkspaceSlice => ({
  workspaces: [],
  workspacesLoaded: false,
  activeWorkspace: null,

  loadWorkspaces: () => quietly(loadWorkspaces(store)),
  activateWorkspace: (workspaceId, options) => activateWorkspace(store, workspaceId, options),
  inShownWorkspace: (call) => inShownWorkspace(store, call),
  workspaceWithFolder: (folder, name) => workspaceWithFolder(store, folder, name),
  openFolderAsWorkspace: (folder) => openFolderAsWorkspace(store, folder),
  renameWorkspace: (workspaceId, name) => renameWorkspace(store, workspaceId, name).catch(() => false),
  changeWorkspaceFolder: (workspaceId, folder) => changeWorkspaceFolder(store, workspaceId, folder),
  chooseWorkspaceFolder: (workspaceId) => chooseWorkspaceFolder(store, workspaceId),
  removeWorkspace: (workspaceId) => removeWorkspace(store, workspaceId),
  maybeWarnWorkspacePermissionRules: createRulesNotice(store),
});

async function loadWorkspaces({ bridge, get, set }: Store): Promise<void> {
  const [workspaces, activeWorkspace] = await Promise.all([
    bridge.workspace.list(),
    bridge.workspace.getActive(),
  ]);
  // The runtimes of a removed workspace go without a closing snapshot.
  const ids = new Set(workspaces.map(({ id }) => id));
  const runtimes = Object.entries(get().sessionRuntimes).filter(([, { workspaceId }]) =>
    ids.has(workspaceId),
  );
  set({ workspaces, activeWorkspace, workspacesLoaded: true, sessionRuntimes: Object.fromEntries(runtimes) });
}
