import { draftKey, readDraft } from "@renderer/content/drafts";
import { useAppStore } from "@renderer/store/app-store";
import { assertWorkspace, withGitOperation } from "@renderer/store/workspaces/git-operation";
import { hasPageDrafts } from "@renderer/util/unsaved-text";
import type { BranchChangeResult, GitConveyorStatus } from "@shared/git/types";
import { t } from "@shared/i18n/translate";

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

/** A draft goes on from the page as this branch has it. Saved on another, it would undo what was written there. */
async function assertPagesSaved(workspaceId: string): Promise<void> {
  if (!hasPageDrafts(workspaceId)) return;
  const reply = await oruDesktop.content.get(workspaceId);
  const pages = reply.ok ? reply.value.pages.filter(({ trashRootId }) => trashRootId === null) : [];
  const unsaved = pages.filter(({ id }) => reply.ok && readDraft(draftKey(reply.value, id)));
  if (unsaved.length === 0) return;
  const titles = unsaved.map(({ title }) => title).join("\n");
  throw new Error(t("conveyor.branches.savePages", { pages: titles }));
}

/** Null when the user kept the file preview open. */
export function switchProjectBranch(
  workspaceId: string,
  branch: string,
  leaveCommits?: boolean,
): Promise<GitConveyorStatus | null> {
  return withGitOperation(async () => {
    assertFreeToSwitch(workspaceId);
    await assertPagesSaved(workspaceId);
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
