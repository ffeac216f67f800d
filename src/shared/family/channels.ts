/*
 * Declares the requests for reading and changing groceries and for collecting their sources, each
 * with its channel name, arguments and reply type. Replies are typed as a ZolResult around the
 * data.
 */
import type { GrocerySources } from "@morlex/planning";
import { answered } from "@shared/ipc/arguments";
import { request } from "@shared/ipc/declare";
import type { GroceryReply } from "@shared/records/record-replies";
import type { ZolResult } from "@shared/records/zol-result";

/**
 * The first argument of each request below, so changing it changes them all.
 */
const id = answered<string>();

export const groceriesChannels = {
  read: request("groceries:read", id).returns<ZolResult<GroceryReply>>(),
  command: request("groceries:command", id, answered<object>()).returns<ZolResult<GroceryReply>>(),
  /** The user chooses the folder to collect from; null when they cancel. */
  importSources: request("groceries:importSources", id).returns<ZolResult<GrocerySources | null>>(),
  refreshSources: request("groceries:refreshSources", id).returns<ZolResult<GrocerySources>>(),
};
