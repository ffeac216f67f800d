/*
 * Joins the event router to the app: the router gets its view of engines and workspaces from the
 * workspace manager, and the page reaches it through the `ui:` channels. Events and counts flow
 * out by broadcast, answers flow back in by dialog id.
 */
import type { WorkspaceContext } from "@main/workspaces/workspace-context";
import type { PendingPromptCounts } from "@shared/engine/extension-ui";
import { createOruEventRouter } from "./oru-event-router";

type CountsListener = (counts: PendingPromptCounts) => void;

function createExtensionUiRouter(
  { broadcast, workspaceManager }: WorkspaceContext,
  onPendingCounts: CountsListener,
) {
  return createOruEventRouter({
    getActiveManager: () => workspaceManager.getActiveOruManager(),
    // Null for an engine that no tab owns; the router leaves its dialogs out of the counts.
    workspaceIdFor: (manager) => workspaceManager.tabs.ownerOfEngine(manager)?.workspaceId ?? null,
    broadcastEvent: (event) => broadcast("event:oru", event),
    broadcastPendingCounts(counts) {
      onPendingCounts(counts);
      broadcast("event:pending-prompts", counts);
    },
    noteQuestion: (manager, isOpen) => workspaceManager.tabs.ownerOfEngine(manager)?.setHasQuestion(isOpen),
    now: () => Date.now(),
  });
}

/** Connects every engine, now and later, with the page. */
export function wireExtensionUiIpc(context: WorkspaceContext, onPendingCounts: CountsListener): void {
  const { handle, workspaceManager } = context;
  // One router serves all engines, because the held dialogs live in its closure and an answer is
  // matched against them.
  const router = createExtensionUiRouter(context, onPendingCounts);

  const respondWithValue = (id: string, value: string) => router.respond(id, { value });
  handle("ui:select-response", respondWithValue);
  handle("ui:input-response", respondWithValue);
  handle("ui:editor-response", respondWithValue);
  handle("ui:confirm-response", (id, confirmed) => router.respond(id, { confirmed }));
  // Can be passed without binding, as the router's functions don't use `this`.
  handle("ui:pending-flush", router.flush);
  handle("ui:pending-get", router.getPendingCounts);

  // Attaching twice does no harm: the router skips an engine it already knows.
  workspaceManager.tabs.onOruManager(router.attachManager);
  workspaceManager.onActiveWorkspaceChanged(router.handleActiveWorkspaceChanged);
}
