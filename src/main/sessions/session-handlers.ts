/*
 * Passes one context to four registrars in turn. None is guarded, so one that throws keeps those
 * after it from registering.
 */
import type { IpcContext } from "@main/ipc/context";
import { registerConversationHandlers } from "./handlers/conversation-handlers";
import { registerHistoryHandlers } from "./handlers/history-handlers";
import { registerRemovalHandlers } from "./handlers/removal-handlers";
import { registerRuntimeHandlers } from "./handlers/runtime-handlers";

export function registerSessionHandlers(context: IpcContext): void {
  registerRuntimeHandlers(context);
  registerConversationHandlers(context);
  registerHistoryHandlers(context);
  registerRemovalHandlers(context);
}
