/*
 * Asks the user before a change that would end running work, and answers true at once when none
 * would end. The scope is a whole workspace if an id is given, otherwise the chat on view.
 */
import { type TextKey, t } from "@shared/i18n/translate";
import { isWorking, type SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import type { AppState } from "../app-state";
import type { ConfirmOptions } from "../interface/confirm-slice";
import type { Store } from "../store";

/**
 * Each key also picks its message text: "fork" leads to store.confirm.forkMessage, so a new kind
 * of change needs both texts.
 */
const CONFIRM_LABELS = {
  switch: "store.confirm.switchAnywayLabel",
  new: "store.confirm.startAnywayLabel",
  fork: "store.confirm.forkAnywayLabel",
  clone: "store.confirm.cloneAnywayLabel",
  workspace: "store.confirm.switchAnywayLabel",
  changeFolder: "store.confirm.changeAnywayLabel",
  restart: "store.confirm.restartAnywayLabel",
} as const satisfies Record<string, TextKey>;

export type SessionChange = keyof typeof CONFIRM_LABELS;

export async function confirmSessionChange(
  { get }: Store,
  change: SessionChange,
  workspaceId?: string,
): Promise<boolean> {
  return !endsWork(get(), workspaceId) || get().requestConfirm(sessionChangePrompt(change));
}

function endsWork(state: AppState, workspaceId: string | undefined): boolean {
  const { sessionRuntimes, activeSessionRuntimeId, activeWorkspace, isStreaming } = state;
  // Streaming belongs to the active workspace. With "a" active and streaming, a change to "b"
  // isn't stopped here, and only the tabs of "b" are looked at below.
  if (isStreaming && (!workspaceId || workspaceId === activeWorkspace?.id)) return true;
  const ends = (tab: SessionRuntimeInfo) =>
    workspaceId ? tab.workspaceId === workspaceId : tab.runtimeId === activeSessionRuntimeId;
  return Object.values(sessionRuntimes).some((tab) => ends(tab) && isWorking(tab));
}

function sessionChangePrompt(change: SessionChange): ConfirmOptions {
  return {
    title: t("store.confirm.stillWorkingTitle"),
    message: t(`store.confirm.${change}Message`),
    confirmLabel: t(CONFIRM_LABELS[change]),
    cancelLabel: t("store.confirm.keepWorkingLabel"),
    danger: true,
  };
}
