import { t } from "@shared/i18n/translate";
import type { AppState } from "../app-state";

/** What a quit would cut off in the middle, with a sentence about each. */
export function unfinishedWork({ workspaceManager, context }: AppState): string[] {
  return [
    ...(workspaceManager.tabs.isAnswering ? [t("editorGuard.endTurns")] : []),
    ...(context?.isCouncilRunning() ? [t("editorGuard.endCouncil")] : []),
    ...(context?.copilot.isAnswering() ? [t("editorGuard.endReply")] : []),
  ];
}
