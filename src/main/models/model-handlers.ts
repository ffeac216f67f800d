import type { WorkspaceContext } from "@main/workspaces/workspace-context";

export function registerModelHandlers({ handle, getActiveOru }: WorkspaceContext): void {
  handle("model:set", (provider, modelId) =>
    getActiveOru().sendCommand({ type: "set_model", provider, modelId }),
  );
  handle("model:cycle", () => getActiveOru().sendCommand({ type: "cycle_model" }));
  handle("model:list-available", () => getActiveOru().sendCommand({ type: "get_available_models" }));
  handle("thinking:set-level", (level) => getActiveOru().sendCommand({ type: "set_thinking_level", level }));
  handle("thinking:cycle-level", () => getActiveOru().sendCommand({ type: "cycle_thinking_level" }));
}
