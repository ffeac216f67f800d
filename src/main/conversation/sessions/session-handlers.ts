import { registerConversationHandlers } from "./conversation-handlers";
import { registerHistoryHandlers } from "./history-handlers";
import { registerRemovalHandlers } from "./removal-handlers";
import { registerRuntimeHandlers } from "./runtime-handlers";
import type { SessionContext } from "./session-context";

export function registerSessionHandlers(context: SessionContext): void {
  registerRuntimeHandlers(context);
  registerConversationHandlers(context);
  registerHistoryHandlers(context);
  registerRemovalHandlers(context);
}
