import { text, unchecked } from "@shared/ipc/arguments";
import { event, request } from "@shared/ipc/declare";
import type { IpcResult } from "@shared/ipc/ipc-result";

export const changesChannels = {
  list: request("changes:list", text("workspaceId")).returns<IpcResult<unknown>>(),
  prepare: request("changes:prepare", text("workspaceId"), unchecked).returns<IpcResult<unknown>>(),
  read: request("changes:read", text("workspaceId"), unchecked).returns<IpcResult<unknown>>(),
  apply: request("changes:apply", text("workspaceId"), unchecked).returns<IpcResult<unknown>>(),
  retry: request("changes:retry", text("workspaceId"), unchecked).returns<IpcResult<unknown>>(),
  discard: request("changes:discard", text("workspaceId"), unchecked).returns<IpcResult<unknown>>(),
  revert: request("changes:revert", text("workspaceId"), unchecked).returns<IpcResult<unknown>>(),
  commsList: request("changes:commsList", text("workspaceId")).returns<IpcResult<unknown>>(),
  commsSave: request("changes:commsSave", text("workspaceId"), unchecked).returns<IpcResult<unknown>>(),
  commsReady: request("changes:commsReady", text("workspaceId"), unchecked).returns<IpcResult<unknown>>(),
  onChanged: event("changes:changed").carries<string>(),
};
