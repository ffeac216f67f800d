import type { OruRpcManager } from "@main/engine/oru-rpc-manager";
import type { IpcContext } from "@main/ipc/context";
import type { WorkspaceManager } from "./workspace-manager";

/** The context of the handler groups that work on workspaces and their engines. */
export interface WorkspaceContext extends IpcContext {
  workspaceManager: WorkspaceManager;
  getActiveOru(): OruRpcManager;
}
