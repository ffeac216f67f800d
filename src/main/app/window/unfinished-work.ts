/*
 * Collects one translated sentence for each kind of work still running. An empty list means
 * nothing would be interrupted; the close guard tests its length, and the quit question joins the
 * sentences with spaces.
 */
import type { HostChannels } from "@main/ipc/channels";
import { t } from "@shared/i18n/translate";
import type { AppState } from "../app-state";

/**
 * Taken from the signature of `areUnderWay`, so the lists below must hold what it accepts.
 */
type Calls = Parameters<HostChannels["areUnderWay"]>[0];

const COUNCIL_CALLS: Calls = ["council:run-consultants", "council:arbiter"];
const GIT_CALLS: Calls = [
  "git:conveyor-commit",
  "git:conveyor-push",
  "git:conveyor-create-pr",
  "git:switch-branch",
  "linked-task:ship",
];
const PACKAGE_CALLS: Calls = ["package:install", "package:remove", "package:update", "package:update-all"];

/** What a quit would cut off in the middle, with a sentence about each. */
export function unfinishedWork({ workspaceManager, context }: AppState): string[] {
  // While `context` is still null, its checks come out falsy and add no sentence.
  return [
    ...(workspaceManager.tabs.isAnswering ? [t("editorGuard.endTurns")] : []),
    ...(context?.areUnderWay(COUNCIL_CALLS) ? [t("editorGuard.endCouncil")] : []),
    ...(context?.copilot.isAnswering() ? [t("editorGuard.endReply")] : []),
    ...(context?.areUnderWay(GIT_CALLS) ? [t("editorGuard.endGit")] : []),
    ...(context?.areUnderWay(PACKAGE_CALLS) ? [t("editorGuard.endPackages")] : []),
    ...(context?.terminalService.runPrograms ? [t("editorGuard.endPrograms")] : []),
  ];
}
