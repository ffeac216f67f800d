import { text, unchecked } from "@shared/ipc/arguments";
import { request } from "@shared/ipc/declare";
import type { IpcResult } from "@shared/ipc/ipc-result";

export const groceriesChannels = {
  read: request("groceries:read", text("id")).returns<IpcResult<unknown>>(),
  command: request("groceries:command", text("id"), unchecked).returns<IpcResult<unknown>>(),
  importSources: request("groceries:importSources", text("id")).returns<IpcResult<unknown>>(),
  refreshSources: request("groceries:refreshSources", text("id")).returns<IpcResult<unknown>>(),
};
