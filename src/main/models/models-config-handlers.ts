import { readModelsConfigFile, writeModelsConfigFile } from "@main/engine/models-file";
import { plainErrorMessage } from "@main/util/fs-errors";
import { activeEngineKind } from "@main/workspaces/active-engine";
import type { WorkspaceContext } from "@main/workspaces/workspace-context";
import { isAgentEngineKind } from "@shared/engine/engine-kind";
import { isModelsConfig } from "@shared/models/models-config";
import type { ModelsWriteResult } from "@shared/models/models-file";

export function registerModelsConfigHandlers({ handle, workspaceManager }: WorkspaceContext): void {
  handle("models:read", async () => readModelsConfigFile(await activeEngineKind(workspaceManager)));

  // The page names the engine, so an edit goes to the file that was shown even if the active engine has changed.
  handle("models:write", async (config, engine): Promise<ModelsWriteResult> => {
    if (!isModelsConfig(config)) return { success: false, error: "Invalid models config" };
    if (!isAgentEngineKind(engine)) return { success: false, error: "Invalid models engine" };
    try {
      await writeModelsConfigFile(engine, config);
      return { success: true };
    } catch (error) {
      return { success: false, error: plainErrorMessage(error) };
    }
  });
}
