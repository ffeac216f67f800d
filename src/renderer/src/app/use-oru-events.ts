/*
 * Connects the events of the desktop host to the app store for as long as the calling component is
 * mounted. Engine events pass through a joiner on their way to the store, the others go to their
 * handlers directly. A clicked notification arrives as an activation intent, either live or left
 * pending from before the page listened, and both ways end in `applyActivation`.
 */
import { useAppStore } from "@renderer/store/app-store";
import { isFormOpen } from "@renderer/util/open-forms";
import type { ActivationIntent } from "@shared/workspaces/workspace-activity";
import { useEffect } from "react";
import { createDeltaJoiner } from "./delta-joiner";

const store = useAppStore.getState;

/** Shows what a clicked desktop notification was about, but never at the cost of an open form. */
async function applyActivation({ workspaceId, sessionPath }: ActivationIntent): Promise<void> {
  if (isFormOpen() || !(await store().confirmDiscardRuleEdits())) return;
  const { workspaces, activeWorkspace, activateWorkspace, switchSession, setCurrentView } = store();
  // An empty list doesn't count as gone, since the workspaces may not be loaded yet: with [a, b]
  // an intent for c is dropped, with [] it is tried.
  const isGone = workspaces.length > 0 && !workspaces.some(({ id }) => id === workspaceId);
  if (isGone) return;

  if (activeWorkspace?.id !== workspaceId) {
    const activated = await activateWorkspace(
      workspaceId,
      sessionPath ? { awaitingSession: true } : undefined,
    );
    // A failed activation leaves the user in the current view.
    if (!activated) return;
  }
  if (sessionPath) {
    // Read from the store again, because the values taken above date from before the activation
    // and may still name the former workspace.
    const workspace = store().activeWorkspace;
    if (!workspace) return;
    await switchSession(sessionPath, workspace.path);
  }
  // Comes last, so that the chat is brought forward only after the session has been switched.
  setCurrentView("chat");
}

function takePendingActivation(): Promise<ActivationIntent | null> {
  return oruDesktop.workspace.takePendingActivation().catch(() => null);
}

export function useOruEvents(): void {
  useEffect(() => {
    const events = createDeltaJoiner(store().handleOruEvent, () =>
      store().isStreaming ? store().activeSessionRuntimeId : null,
    );
    const subscriptions = [
      oruDesktop.onEvent(events.push),
      oruDesktop.onPendingPrompts(store().handlePendingPromptCounts),
      oruDesktop.onWorkspaceActivity(store().handleWorkspaceActivity),
      oruDesktop.onSessionRuntime((runtime) => {
        // Events still held by the joiner have to reach the store before the runtime changes, or
        // they would be applied after a state that they preceded.
        events.flush();
        store().handleSessionRuntime(runtime);
      }),
      oruDesktop.onActivateWorkspace((intent) => {
        // Drops the host's copy, which the next page load would apply again.
        void takePendingActivation();
        void applyActivation(intent);
      }),
    ];
    void store().recoverPendingPrompts();
    void takePendingActivation().then((intent) => intent && applyActivation(intent));

    return () => {
      for (const unsubscribe of subscriptions) unsubscribe();
    };
  }, []);
}
