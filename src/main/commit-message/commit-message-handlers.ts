/*
 * Answers the request for a commit message by joining the active checkout, the choice of a model
 * and the suggestion service. One service is shared by all requests, so it can reuse an earlier
 * suggestion or abort an outdated run. The model is looked up inside the callback given to the
 * service, and so only when a generation really starts.
 */
import type { OruRpcManager } from "@main/engine/oru-rpc-manager";
import { activeCwd } from "@main/git/git-conveyor-handlers";
import type { IpcContext } from "@main/ipc/context";
import { loadAppSettings } from "@main/settings/settings-store";
import { activeEngineKind } from "@main/workspaces/active-engine";
import type { WorkspaceManager } from "@main/workspaces/workspace-manager";
import { isString } from "@shared/util/guards";
import { type CommitMessageModel, generateCommitMessage } from "./commit-message-generator";
import { CommitMessageService } from "./commit-message-service";

/**
 * Null when the engine refuses the command or its state names no full model; the caller then falls
 * back to the settings.
 */
async function sessionCommitMessageModel(manager: OruRpcManager): Promise<CommitMessageModel | null> {
  const { success, data } = await manager.sendCommand({ type: "get_state" });
  const model = success ? data?.model : null;
  if (!isString(model?.provider) || !isString(model.id)) return null;
  return { engine: manager.getEngineKind(), selection: { provider: model.provider, model: model.id } };
}

/** The model of the running conversation, else the default one. */
async function commitMessageModel(workspaces: WorkspaceManager): Promise<CommitMessageModel> {
  const manager = workspaces.getActiveOruManager();
  // Short-circuits to a falsy value without asking an engine that is not running.
  const live = manager?.getStatus().status === "running" && (await sessionCommitMessageModel(manager));
  if (live) return live;
  const [engine, { defaultProvider: provider, defaultModel: model }] = await Promise.all([
    activeEngineKind(workspaces),
    loadAppSettings(workspaces),
  ]);
  // Provider and model count only as a pair. With just one of them set, the selection is null.
  return { engine, selection: provider && model ? { provider, model } : null };
}

export function registerCommitMessageHandlers(
  context: IpcContext & { workspaceManager: WorkspaceManager },
): void {
  const service = new CommitMessageService();
  // Quitting aborts the generations still under way.
  context.shell.app.onWillQuit(() => service.dispose());

  const generate = async (diff: string, signal: AbortSignal) =>
    generateCommitMessage(diff, await commitMessageModel(context.workspaceManager), signal);
  context.handle("git:commit-message-generate", (request) =>
    service.suggest(activeCwd(context), generate, request),
  );
}
