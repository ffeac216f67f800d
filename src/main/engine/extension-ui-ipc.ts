import type { IpcContext } from "@main/ipc/context";
import type { PendingPromptCounts } from "@shared/engine/extension-ui";
import { createOruEventRouter } from "./oru-event-router";

/** Connects every engine, now and later, with the page. */
export function wireExtensionUiIpc(
  { handle, broadcast, workspaceManager }: IpcContext,
  onPendingCounts: (counts: PendingPromptCounts) => void,
): void {
  const router = createOruEventRouter({
    getActiveManager: () => workspaceManager.getActiveOruManager(),
    workspaceIdFor: (manager) => workspaceManager.workspaceIdFor(manager),
    broadcastEvent: (event) => broadcast("event:oru", event),
    broadcastPendingCounts(counts) {
      onPendingCounts(counts);
      broadcast("event:pending-prompts", counts);
    },
    now: () => Date.now(),
  });

  const respondWithValue = (id: string, value: string) => router.respond(id, { value });
  handle("ui:select-response", respondWithValue);
  handle("ui:input-response", respondWithValue);
  handle("ui:editor-response", respondWithValue);
  handle("ui:confirm-response", (id, confirmed) => router.respond(id, { confirmed }));
  handle("ui:pending-flush", router.flush);
  handle("ui:pending-get", router.getPendingCounts);

  workspaceManager.onOruManager(router.attachManager);
  workspaceManager.onActiveWorkspaceChanged(router.handleActiveWorkspaceChanged);
}
