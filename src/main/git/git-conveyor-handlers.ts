import type { IpcContext } from "@main/ipc/context";
import { WHOLE_TREE_CHANGE } from "@shared/files/types";
import type { BranchChangeResult, GitConveyorStatus } from "@shared/git/types";
import { t } from "@shared/i18n/translate";
import { isWorking, type SessionRuntimeInfo } from "@shared/workspaces/session-runtime";
import {
  CommitsLeftRefusal,
  createLocalBranch,
  GitSwitchRefusal,
  listLocalBranches,
  switchLocalBranch,
} from "./conveyor-branches";
import { commitAll } from "./conveyor-commit";
import { createPullRequest } from "./conveyor-pull-request";
import { pushBranch } from "./conveyor-push";
import { getGitConveyorStatus } from "./conveyor-status";

interface GitContext extends IpcContext {
  workspaceManager: {
    getActiveWorkspace(): { id: string } | null;
    getActivePanelRoot(): string | null;
    tabs: { getSessionRuntimes(workspaceId: string): SessionRuntimeInfo[] };
  };
}

/** The checkout that the git panel shows; in a linked task, the focused repository's. */
export function activeCwd({ workspaceManager }: GitContext): string {
  const cwd = workspaceManager.getActivePanelRoot();
  if (!cwd) throw new Error(t("errors.workspace.noneActive"));
  return cwd;
}

/** A refusal is an answer rather than a failure: it is expected, and doesn't belong in the log. */
async function changeBranch(
  context: GitContext,
  workspaceId: string,
  change: (cwd: string) => Promise<GitConveyorStatus>,
): Promise<BranchChangeResult> {
  const isActive = () => context.workspaceManager.getActiveWorkspace()?.id === workspaceId;
  if (!isActive()) return { ok: false, error: t("conveyor.errors.workspaceChanged") };
  try {
    const status = await change(activeCwd(context));
    if (isActive()) context.broadcast("event:file-change", WHOLE_TREE_CHANGE);
    return { ok: true, status };
  } catch (error) {
    if (error instanceof CommitsLeftRefusal) return { ok: false, error: error.message, leavesCommits: true };
    if (error instanceof GitSwitchRefusal) return { ok: false, error: error.message };
    throw error;
  }
}

export function registerGitConveyorHandlers(context: GitContext): void {
  const { handle, workspaceManager } = context;

  handle("git:conveyor-status", () => getGitConveyorStatus(activeCwd(context)));
  handle("git:local-branches", () => listLocalBranches(activeCwd(context)));

  handle("git:switch-branch", (workspaceId, branch, leaveCommits) =>
    changeBranch(context, workspaceId, (cwd) => {
      if (workspaceManager.tabs.getSessionRuntimes(workspaceId).some(isWorking)) {
        throw new GitSwitchRefusal(t("conveyor.branches.agentWorking"));
      }
      return switchLocalBranch(cwd, branch, leaveCommits);
    }),
  );
  // A new branch leaves the files as they are, so agents may go on working.
  handle("git:create-branch", (workspaceId, name) =>
    changeBranch(context, workspaceId, (cwd) => createLocalBranch(cwd, name)),
  );

  handle("git:conveyor-commit", (options) => commitAll(activeCwd(context), options));
  handle("git:conveyor-push", (branch) => pushBranch(activeCwd(context), branch));
  handle("git:conveyor-create-pr", (options) => createPullRequest(activeCwd(context), options));
}
