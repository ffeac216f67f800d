/*
 * Closes a session tab and, if it was the one on view, shows what takes its place. A working tab
 * is closed only after the user agrees. The chat change begins before the host is asked, so that
 * late answers for the closing tab are dropped; if the tab stays open or the call fails, the
 * overtaken load is resumed.
 */
import { t } from "@shared/i18n/translate";
import { errorMessage } from "@shared/util/errors";
import { isWorking } from "@shared/workspaces/session-runtime";
import { engineFields, STOPPED_ENGINE } from "../engine/engine-fields";
import { redeliverHeldDialog } from "../engine/extension-ui-slice";
import { beginChatChange } from "../overtaken";
import type { Store } from "../store";
import { resumeOvertakenLoad } from "./history-load";
import { forgetRuntime } from "./runtime-snapshots";

export async function closeSessionTab(store: Store, runtimeId: string): Promise<void> {
  const { bridge, get } = store;
  const runtime = get().sessionRuntimes[runtimeId];
  if (!runtime || (isWorking(runtime) && !(await confirmClosingWorkingTab(store)))) return;

  // Reads the runtime anew, since the tab may have become active, or ceased to be, while the
  // confirmation was open.
  const wasShown = get().activeSessionRuntimeId === runtimeId || get().sessionRuntimes[runtimeId]?.active;
  const isCurrent = wasShown ? beginChatChange(store) : undefined;
  try {
    const closed = await bridge.session.closeRuntime(runtimeId);
    if (!closed) {
      if (isCurrent?.()) resumeOvertakenLoad(store);
      return;
    }
    forgetRuntime(store, runtimeId);
    // The closed runtime is forgotten by now, so the search for an active tab in showReplacement
    // can't be meant to find it.
    if (isCurrent?.()) await showReplacement(store, closed.replacementSessionPath);
    void get().refreshSessionList();
  } catch (error) {
    store.get().addNotice(t("store.messages.closeSessionError", { detail: errorMessage(error) }));
    if (isCurrent?.()) resumeOvertakenLoad(store);
  }
}

function confirmClosingWorkingTab({ get }: Store): Promise<boolean> {
  return get().requestConfirm({
    title: t("store.confirm.closeSessionTabTitle"),
    message: t("store.confirm.closeSessionTabMessage"),
    confirmLabel: t("store.confirm.closeTabLabel"),
    cancelLabel: t("store.confirm.keepWorkingLabel"),
    danger: true,
  });
}

async function showReplacement(store: Store, sessionPath: string | null): Promise<void> {
  const { get, set } = store;
  redeliverHeldDialog(store);
  if (sessionPath) return get().switchSession(sessionPath, get().activeWorkspace?.path);
  // A tab that has no session file yet may have taken over all the same.
  const active = Object.values(get().sessionRuntimes).find((runtime) => runtime.active);
  // Without any active runtime the engine shows as stopped. The loading flag is lowered here
  // because the load that raised it was overtaken and won't do so.
  set({
    ...(active ? engineFields(active) : STOPPED_ENGINE),
    activeSessionRuntimeId: active?.runtimeId ?? null,
    sessionLoading: false,
  });
}
