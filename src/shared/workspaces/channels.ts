import type { OruStatus } from "@shared/engine/oru-status";
import { startOptionsSchema } from "@shared/engine/start-options";
import { flag, record, text } from "@shared/ipc/arguments";
import { event, request } from "@shared/ipc/declare";
import type { SessionRuntimeInfo } from "./session-runtime";
import type { WorkspaceRecord, WorkspaceRemovalResult, WorkspaceTabOptions } from "./workspace";
import type { ActivationIntent, WorkspaceActivityMap } from "./workspace-activity";

const tabOptions = record("Tab options", {
  name: text("tab name").optional(),
  sourceWorkspaceId: text("sourceWorkspaceId").optional(),
  forkSessionPath: text("forkSessionPath").optional(),
  taskPrompt: text("taskPrompt").optional(),
  startOru: flag("startOru").optional(),
})
  .nullish()
  .transform((options): WorkspaceTabOptions => options ?? {});

export const workspaceChannels = {
  list: request("workspace:list").returns<WorkspaceRecord[]>(),
  create: request("workspace:create", text("name"), text("path")).returns<WorkspaceRecord>(),
  remove: request("workspace:remove", text("workspaceId")).returns<WorkspaceRemovalResult>(),
  rename: request("workspace:rename", text("workspaceId"), text("name")).returns<void>(),
  changePath: request("workspace:change-path", text("workspaceId"), text("newPath")).returns<void>(),
  pathExists: request("workspace:path-exists").returns<boolean>(),
  setActive: request("workspace:set-active", text("workspaceId")).returns<WorkspaceRecord>(),
  getActive: request("workspace:get-active").returns<WorkspaceRecord | null>(),
  startOru: request("workspace:start-oru", text("workspaceId"), startOptionsSchema).returns<OruStatus>(),
  stopOru: request("workspace:stop-oru", text("workspaceId")).returns<OruStatus>(),
  createTab: request("workspace:create-tab", tabOptions).returns<WorkspaceRecord>(),
  getActivity: request("workspace:activity").returns<WorkspaceActivityMap>(),
  takePendingActivation: request("workspace:take-pending-activation").returns<ActivationIntent | null>(),
};

export const workspaceEvents = {
  onWorkspaceActivity: event("event:workspace-activity").carries<WorkspaceActivityMap>(),
  onSessionRuntime: event("event:session-runtime").carries<SessionRuntimeInfo>(),
  onActivateWorkspace: event("event:activate-workspace").carries<ActivationIntent>(),
};
