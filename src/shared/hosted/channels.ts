import { text, unchecked } from "@shared/ipc/arguments";
import { event, request } from "@shared/ipc/declare";
import type { IpcResult } from "@shared/ipc/ipc-result";
import type { HostedCatalogEntry, HostedConnection } from "./hosted-workspace";

export const hostedChannels = {
  begin: request("hosted:begin", unchecked).returns<IpcResult<unknown>>(),
  finish: request("hosted:finish", text("id")).returns<IpcResult<unknown>>(),
  cancel: request("hosted:cancel", text("id")).returns<IpcResult<unknown>>(),
  catalog: request("hosted:catalog").returns<IpcResult<HostedCatalogEntry[]>>(),
  origin: request("hosted:origin").returns<IpcResult<unknown>>(),
  invitation: request("hosted:invitation", unchecked).returns<IpcResult<unknown>>(),
  inventory: request("hosted:migration-inventory", text("id")).returns<IpcResult<unknown>>(),
  migrate: request("hosted:migrate", text("id"), unchecked).returns<IpcResult<unknown>>(),
  pending: request("hosted:pending", text("id")).returns<IpcResult<unknown>>(),
  resume: request("hosted:resume", text("id"), unchecked).returns<IpcResult<unknown>>(),
  status: request("hosted:status", text("id")).returns<IpcResult<HostedConnection | null>>(),
  rename: request("hosted:rename", text("id"), unchecked).returns<IpcResult<unknown>>(),
  start: request("hosted:start", text("id"), unchecked).returns<IpcResult<unknown>>(),
  poll: request("hosted:poll", text("id")).returns<IpcResult<unknown>>(),
  disconnect: request("hosted:disconnect", text("id")).returns<IpcResult<unknown>>(),
  onChanged: event("hosted:changed").carries<string>(),
};
