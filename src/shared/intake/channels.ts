import { text, unchecked } from "@shared/ipc/arguments";
import { event, request } from "@shared/ipc/declare";
import type { IpcResult } from "@shared/ipc/ipc-result";

export const intakeChannels = {
  reindex: request("intake:reindex", text("id"), unchecked).returns<IpcResult<unknown>>(),
  start: request("intake:start", text("id"), unchecked).returns<IpcResult<unknown>>(),
  pending: request("intake:pending", text("id")).returns<IpcResult<unknown>>(),
  read: request("intake:read", text("id"), unchecked).returns<IpcResult<unknown>>(),
  resume: request("intake:resume", text("id"), unchecked).returns<IpcResult<unknown>>(),
  pause: request("intake:pause", text("id"), unchecked).returns<IpcResult<unknown>>(),
  review: request("intake:review", text("id"), unchecked).returns<IpcResult<unknown>>(),
  save: request("intake:save", text("id"), unchecked).returns<IpcResult<unknown>>(),
  candidates: request("intake:candidates", text("id"), unchecked).returns<IpcResult<unknown>>(),
  preview: request("intake:preview", text("id"), unchecked).returns<IpcResult<unknown>>(),
  documents: request("intake:documents", text("id"), unchecked).returns<IpcResult<unknown>>(),
  document: request("intake:document", text("id"), unchecked).returns<IpcResult<unknown>>(),
  pageFiles: request("intake:pageFiles", text("id"), unchecked).returns<IpcResult<unknown>>(),
  privateSearch: request("intake:privateSearch", text("id"), unchecked).returns<IpcResult<unknown>>(),
  onChanged: event("intake:changed").carries<string>(),
};
