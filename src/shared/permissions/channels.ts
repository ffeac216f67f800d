import { flag, text } from "@shared/ipc/arguments";
import { request } from "@shared/ipc/declare";
import type { DialogReply, Reply } from "@shared/ipc/reply";
import { z } from "zod";
import type { PermissionRule, PermissionRulesScope, WorkspaceRulesStatus } from "./permission-rules";

// The handlers check these two themselves: a bad one is reported in the reply and doesn't fail the call.
const scope = z.custom<PermissionRulesScope>();
const rules = z.custom<PermissionRule[]>();

/** When given, the workspace's file is written only while that workspace is still the active one. */
const meantWorkspaceId = text("workspaceId").optional();

export const permissionRulesChannels = {
  get: request("permission-rules:get", scope).returns<Reply<{ rules: PermissionRule[]; exists: boolean }>>(),
  set: request("permission-rules:set", scope, rules, meantWorkspaceId).returns<Reply>(),
  importFromFile: request("permission-rules:import").returns<DialogReply<{ rules: PermissionRule[] }>>(),
  exportToFile: request("permission-rules:export", rules).returns<DialogReply>(),
  workspaceStatus: request("permission-rules:workspace-status").returns<WorkspaceRulesStatus>(),
  removeWorkspace: request("permission-rules:remove-workspace").returns<Reply>(),
  setWorkspaceTrust: request(
    "permission-rules:set-workspace-trust",
    flag("trusted"),
  ).returns<WorkspaceRulesStatus>(),
};
