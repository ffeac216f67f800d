import { flag, text } from "@shared/ipc/arguments";
import { request } from "@shared/ipc/declare";
import { z } from "zod";
import type { PermissionRule, PermissionRulesScope, WorkspaceRulesStatus } from "./permission-rules";

export type RulesReply<Value = unknown> = ({ ok: true } & Value) | { ok: false; error: string };

export type RulesDialogReply<Value = unknown> =
  | ({ ok: true } & Value)
  | { ok: false; canceled: true; error?: undefined }
  | { ok: false; canceled?: undefined; error: string };

// The handlers check these two themselves: a bad one is reported in the reply and doesn't fail the call.
const scope = z.custom<PermissionRulesScope>();
const rules = z.custom<PermissionRule[]>();

/** When given, the workspace's file is written only while that workspace is still the active one. */
const meantWorkspaceId = text("workspaceId").optional();

export const permissionRulesChannels = {
  get: request("permission-rules:get", scope).returns<
    RulesReply<{ rules: PermissionRule[]; exists: boolean }>
  >(),
  set: request("permission-rules:set", scope, rules, meantWorkspaceId).returns<RulesReply>(),
  importFromFile: request("permission-rules:import").returns<RulesDialogReply<{ rules: PermissionRule[] }>>(),
  exportToFile: request("permission-rules:export", rules).returns<RulesDialogReply>(),
  workspaceStatus: request("permission-rules:workspace-status").returns<WorkspaceRulesStatus>(),
  removeWorkspace: request("permission-rules:remove-workspace").returns<RulesReply>(),
  setWorkspaceTrust: request(
    "permission-rules:set-workspace-trust",
    flag("trusted"),
  ).returns<WorkspaceRulesStatus>(),
};
