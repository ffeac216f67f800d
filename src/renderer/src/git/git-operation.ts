import { useAppStore } from "@renderer/store/app-store";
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
