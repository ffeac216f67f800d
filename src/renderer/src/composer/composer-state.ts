import type { AppState } from "@renderer/store/app-state";

/** Only when the engine has failed: the next prompt starts a stopped one, and waits for one that is starting. */
export function isComposerDisabled({ oruStatus }: AppState): boolean {
  return oruStatus === "error";
}

/** The key of the active workspace's draft. */
export function draftKey({ activeWorkspace }: AppState): string {
  return activeWorkspace?.id ?? "";
}
