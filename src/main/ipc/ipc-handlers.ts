import type { Shell } from "@main/shell/shell";
import type { WorkspaceManager } from "@main/workspaces/workspace-manager";
import { createIpcContext, type IpcContext } from "./context";
import { refuseUnbuiltChannels } from "./unbuilt-channels";

/** In this order: a later group may rely on the earlier ones. */
const HANDLER_GROUPS: ((context: IpcContext) => void)[] = [];

export function registerIpcHandlers(shell: Shell, workspaceManager: WorkspaceManager): IpcContext {
  const context = createIpcContext(shell, workspaceManager);
  workspaceManager.onSessionRuntime((runtime) => context.broadcast("event:session-runtime", runtime));
  for (const register of HANDLER_GROUPS) register(context);
  workspaceManager.onFileChange((change) => context.broadcast("event:file-change", change));
  refuseUnbuiltChannels(context);
  return context;
}
