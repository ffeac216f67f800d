import { useAppStore } from "@renderer/store/app-store";
import { panelRoot } from "@renderer/store/workspaces/panel-root";
import { t } from "@shared/i18n/translate";

let running = false;

/** One git operation at a time for the whole page; a second one fails rather than waits. */
export async function withGitOperation<Result>(action: () => Promise<Result>): Promise<Result> {
  if (running) throw new Error(t("conveyor.errors.operationInProgress"));
  running = true;
  try {
    return await action();
  } finally {
    running = false;
  }
}

export function assertWorkspace(workspaceId: string): void {
  if (useAppStore.getState().activeWorkspace?.id !== workspaceId)
    throw new Error(t("conveyor.errors.workspaceChanged"));
}

/** What the git channels work on. In a linked task the folder changes with the focus, and the id stays. */
export interface Checkout {
  workspaceId: string;
  root: string | null;
}

export function isActiveCheckout({ workspaceId, root }: Checkout): boolean {
  return useAppStore.getState().activeWorkspace?.id === workspaceId && panelRoot() === root;
}

export function assertCheckout(checkout: Checkout): void {
  if (!isActiveCheckout(checkout)) throw new Error(t("conveyor.errors.workspaceChanged"));
}
