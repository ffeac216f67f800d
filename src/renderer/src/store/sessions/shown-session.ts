import { type TextKey, t } from "@shared/i18n/translate";
import type { SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import { addSystemLine } from "../chat/system-lines";
import { idleTurnState } from "../chat/turn-state";
import { NO_EXTENSION_SURFACES } from "../engine/extension-ui-slice";
import type { Store } from "../store";

/** The answer to a call that makes a runtime the active one. */
export type RuntimeReply = SessionRuntimeInfo | { success: false; error?: string };

/** Takes everything of the session on view off the screen. */
export function clearShownSession({ get, set }: Store, { keepQuestion = false } = {}): void {
  get().clearMessages();
  set({ sessionState: null, sessionStats: null, ...(!keepQuestion && NO_EXTENSION_SURFACES) });
}

/** The engine starts in the background, so snapshots newer than a reply's may have come before the reply. */
export function latestSnapshot({ get }: Store, replied: SessionRuntimeInfo): SessionRuntimeInfo {
  return get().sessionRuntimes[replied.runtimeId] ?? replied;
}

/** The chat fills when the engine runs, and never when it failed to start. */
export function awaitsEngine({ status }: SessionRuntimeInfo): boolean {
  return status === "stopped" || status === "starting";
}

export function showActivationFailure(store: Store, error: string | undefined, fallback: TextKey): void {
  store.set({ ...idleTurnState(), sessionLoading: false });
  addSystemLine(store, error || t(fallback));
}
