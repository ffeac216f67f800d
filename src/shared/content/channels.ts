import { text, unchecked } from "@shared/ipc/arguments";
import { event, request } from "@shared/ipc/declare";
import type { IpcResult } from "@shared/ipc/ipc-result";
import type { ContentLibrary, ContentSnapshot, ReferenceResolution, WorkspaceSearchResult } from "./types";

export const journeyChannels = {
  binding: request("journey:binding", text("workspaceId"), unchecked).returns<unknown>(),
  bind: request("journey:bind", unchecked).returns<unknown>(),
  read: request("journey:read", text("workspaceId"), unchecked, text("localItemId")).returns<unknown>(),
};

export const contentChannels = {
  searchReferences: request("content:search-references", unchecked).returns<IpcResult<unknown>>(),
  searchWorkspace: request("content:search-workspace", unchecked).returns<IpcResult<WorkspaceSearchResult>>(),
  resolveReference: request("content:resolve-reference", unchecked, text("workspaceId")).returns<
    IpcResult<ReferenceResolution>
  >(),
  backlinks: request("content:backlinks", unchecked, text("workspaceId")).returns<IpcResult<unknown>>(),
  library: request("content:library").returns<IpcResult<ContentLibrary>>(),
  migrate: request("content:migrate", text("id"), unchecked).returns<IpcResult<unknown>>(),
  fromTemplate: request(
    "content:from-template",
    text("id"),
    unchecked,
    unchecked,
    unchecked,
    unchecked,
  ).returns<IpcResult<unknown>>(),
  get: request("content:get", text("id")).returns<IpcResult<ContentSnapshot>>(),
  command: request("content:command", text("id"), unchecked).returns<IpcResult<unknown>>(),
  importPage: request("content:import-page", text("id"), unchecked).returns<IpcResult<unknown>>(),
  import: request("content:import", text("id"), unchecked).returns<IpcResult<unknown>>(),
  read: request("content:read", text("id"), unchecked, unchecked).returns<IpcResult<unknown>>(),
  history: request("content:history", text("id"), unchecked).returns<IpcResult<unknown>>(),
  open: request("content:open", text("id"), unchecked).returns<IpcResult<unknown>>(),
  backup: request("content:backup", text("id")).returns<IpcResult<unknown>>(),
  restore: request("content:restore", text("id")).returns<IpcResult<unknown>>(),
  onChanged: event("content:changed").carries<string>(),
};
