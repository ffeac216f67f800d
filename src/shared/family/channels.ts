import type { GrocerySources } from "@morlex/planning";
import { answered } from "@shared/ipc/arguments";
import { request } from "@shared/ipc/declare";
import type { IpcResult } from "@shared/ipc/ipc-result";
import type { GroceryReply } from "@shared/records/record-replies";

const id = answered<string>();

export const groceriesChannels = {
  read: request("groceries:read", id).returns<IpcResult<GroceryReply>>(),
  command: request("groceries:command", id, answered<object>()).returns<IpcResult<GroceryReply>>(),
  /** The user chooses the folder to collect from; null when they cancel. */
  importSources: request("groceries:importSources", id).returns<IpcResult<GrocerySources | null>>(),
  refreshSources: request("groceries:refreshSources", id).returns<IpcResult<GrocerySources>>(),
};
