import { unchecked } from "@shared/ipc/arguments";
import { request } from "@shared/ipc/declare";

export const permissionRulesChannels = {
  get: request("permission-rules:get", unchecked).returns<unknown>(),
  set: request("permission-rules:set", unchecked, unchecked).returns<unknown>(),
  importFromFile: request("permission-rules:import").returns<unknown>(),
  exportToFile: request("permission-rules:export", unchecked).returns<unknown>(),
  workspaceStatus: request("permission-rules:workspace-status").returns<unknown>(),
  removeWorkspace: request("permission-rules:remove-workspace").returns<unknown>(),
  setWorkspaceTrust: request("permission-rules:set-workspace-trust", unchecked).returns<unknown>(),
};
