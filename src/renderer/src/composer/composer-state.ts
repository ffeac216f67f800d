import type { AppState } from "@renderer/store/app-state";

/** A stopped engine doesn't count: the next prompt starts it. */
export function isComposerDisabled({ oruStatus }: AppState): boolean {
  return oruStatus === "starting" || oruStatus === "error";
}

/** The key of the active workspace's draft. */
export function draftKey({ activeWorkspace }: AppState): string {
  return activeWorkspace?.id ?? "";
}
