import { basename, resolve } from "node:path";
import { type GitWorktreeEntry, listGitWorktrees, worktreeBranchName } from "@main/git/git-worktree";
import { resolvePullRequestHeadBranch } from "@main/git/github-cli";
import { pathsEqual } from "@shared/files/path-compare";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import type { WorkspaceManager } from "../workspace-manager";
import { isManagedWorktreePath } from "./managed-worktrees";

/** The page names a task's tab, and so its branch, after this much of the task's first line. */
const TASK_LABEL_LENGTH = 60;

/** What a tab's id adds to its branch. */
const ID_SUFFIX = /^\d+-[a-z0-9]+$/;
const LETTER_LOST_IN_SLUG = /(?![a-z])\p{L}/iu;

interface WorktreeTask {
  sourcePath: string;
  repoRoot: string;
  sourceFolder?: string;
  /** Trimmed and not empty. */
  taskPrompt: string;
  /** Of this repository; the task may mention those of others. */
  pullRequestUrl: string | null;
}

const normalizeTask = (text: string) => text.trim().replace(/\s+/g, " ").toLowerCase();
const sameFolder = (a: string, b: string) => pathsEqual(resolve(a), resolve(b));

async function isReusable(path: string, { sourcePath, repoRoot }: WorktreeTask): Promise<boolean> {
  return !sameFolder(path, sourcePath) && !sameFolder(path, repoRoot) && isManagedWorktreePath(path);
}

async function findSavedTab(records: readonly WorkspaceRecord[], task: WorktreeTask) {
  const wanted = normalizeTask(task.taskPrompt);
  for (const record of records) {
    if (record.kind !== "worktree" || normalizeTask(record.taskPrompt ?? "") !== wanted) continue;
    if (pathsEqual(record.repoRoot ?? "", task.repoRoot) && (await isReusable(record.path, task)))
      return record;
  }
  return null;
}

/**
 * A longer title has the same prefix, and so have all titles in a script that the slug drops:
 * neither tells that the branch is this task's.
 */
function isBranchOfEarlierLaunch(branch: string, taskPrompt: string): boolean {
  const [firstLine = ""] = taskPrompt.split("\n", 1);
  const label = firstLine.trim().slice(0, TASK_LABEL_LENGTH);
  if (LETTER_LOST_IN_SLUG.test(label.normalize("NFKD"))) return false;
  const prefix = worktreeBranchName(label, "");
  return branch.startsWith(prefix) && ID_SUFFIX.test(branch.slice(prefix.length));
}

/** Whether a tab, also one of a linked task, was opened on this branch. */
const isOpen = (records: readonly WorkspaceRecord[], branch: string) =>
  records.some((record) =>
    [record, ...(record.linkedTask?.repos ?? [])].some((checkout) => checkout.branch === branch),
  );

/** The head branch of the task's pull request; else one the task names, or that a closed tab of an earlier launch left. */
async function branchTest(
  task: WorktreeTask,
  records: readonly WorkspaceRecord[],
): Promise<(branch: string) => boolean> {
  const { sourcePath, taskPrompt, pullRequestUrl: url } = task;
  const headBranch = url && (await resolvePullRequestHeadBranch(sourcePath, url).catch(() => null));
  if (headBranch) return (branch) => branch === headBranch;

  const text = normalizeTask(taskPrompt);
  return (branch) => {
    const folded = branch.toLowerCase();
    if (folded.includes("/") && text.includes(folded)) return true;
    // Tasks may well have the first line in common, and the one of an open tab may still be under way.
    return isBranchOfEarlierLaunch(folded, taskPrompt) && !isOpen(records, branch);
  };
}

function adoptExistingWorktree(workspaces: WorkspaceManager, listed: GitWorktreeEntry, task: WorktreeTask) {
  return workspaces.addWorkspace({
    // Git names a checkout by its real path.
    id: workspaces.registry.idForFolder(listed.path, listed.path),
    name: listed.branch?.split("/").at(-1) || basename(listed.path) || "Existing worktree",
    path: listed.path,
    kind: "worktree",
    repoRoot: task.repoRoot,
    ...(task.sourceFolder && { sourceFolder: task.sourceFolder }),
    ...(listed.branch && { branch: listed.branch }),
    ...(listed.head && { baseRef: listed.head }),
    managed: false,
    taskPrompt: task.taskPrompt,
  });
}

/** The tab to reuse for a task. An ambiguous match is never used, nor a checkout the user made. */
export async function findRelatedWorktree(workspaces: WorkspaceManager, task: WorktreeTask) {
  const saved = await findSavedTab(workspaces.registry.all, task);
  if (saved) return saved;

  const [fitsTask, listed] = await Promise.all([
    branchTest(task, workspaces.registry.all),
    listGitWorktrees(task.sourcePath).catch(() => []),
  ]);
  const matches: GitWorktreeEntry[] = [];
  // The first entry is the main checkout.
  for (const entry of listed.slice(1)) {
    if (!entry.bare && entry.branch && fitsTask(entry.branch) && (await isReusable(entry.path, task))) {
      matches.push(entry);
    }
  }
  const [match] = matches;
  if (!match || matches.length > 1) return null;
  return workspaces.registry.findByFolder(match.path) ?? adoptExistingWorktree(workspaces, match, task);
}
