import { t } from "@shared/i18n/translate";
import { useAppStore } from "../app-store";
import { focusLinkedRepo, panelRoot } from "./panel-root";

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

/**
 * Has the panels show another repository of a linked task. False when the user goes on editing the open file. A commit
 * and its push must not end up in two repositories, so this counts as a git operation.
 */
export function bringRepoForward(workspaceId: string, name: string): Promise<boolean> {
  return withGitOperation(async () => {
    if (!(await useAppStore.getState().setPreviewTarget(null))) return false;
    assertWorkspace(workspaceId);
    await focusLinkedRepo(workspaceId, name);
    return true;
  });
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
