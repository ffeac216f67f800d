import { useAppStore } from "@renderer/store/app-store";
import type { BranchChangeResult, GitConveyorStatus } from "@shared/git/types";
import { t } from "@shared/i18n/translate";
import { assertWorkspace, withGitOperation } from "./git-operation";

const store = useAppStore.getState;

/** Nothing was switched yet: the user may prefer a new branch for what would be left behind. */
export class CommitsLeftError extends Error {}

function statusOf(result: BranchChangeResult): GitConveyorStatus {
  if (result.ok) return result.status;
  throw result.leavesCommits ? new CommitsLeftError(result.error) : new Error(result.error);
}

function assertFreeToSwitch(workspaceId: string): void {
  assertWorkspace(workspaceId);
  if (store().editorDirty) throw new Error(t("conveyor.branches.saveEditor"));
}

/** Null when the user kept the file preview open. */
export function switchProjectBranch(
  workspaceId: string,
  branch: string,
  leaveCommits?: boolean,
): Promise<GitConveyorStatus | null> {
  return withGitOperation(async () => {
    assertFreeToSwitch(workspaceId);
    if (store().previewTarget && !(await store().setPreviewTarget(null))) return null;
    assertFreeToSwitch(workspaceId);
    return statusOf(await oruDesktop.git.switchBranch(workspaceId, branch, leaveCommits));
  });
}

export async function createProjectBranch(workspaceId: string, name: string): Promise<GitConveyorStatus> {
  if (!name.trim()) throw new Error(t("conveyor.branches.nameRequired"));
  return withGitOperation(async () => {
    assertWorkspace(workspaceId);
    return statusOf(await oruDesktop.git.createBranch(workspaceId, name.trim()));
  });
}
