import { pathsEqual } from "@shared/files/path-compare";
import type { HostedBinding } from "@shared/hosted/hosted-workspace";
import type { LinkedTask } from "./linked-task";

export const WORKSPACE_COLORS = [
  "#3b82f6",
  "#ef4444",
  "#22c55e",
  "#eab308",
  "#a855f7",
  "#ec4899",
  "#06b6d4",
  "#f97316",
  "#6366f1",
  "#14b8a6",
] as const;

export const MAX_WORKSPACE_NAME_LENGTH = 180;

export type WorkspaceKind = "folder" | "worktree" | "repoSet" | "hosted";

export interface WorkspaceRecord {
  id: string;
  name: string;
  /** The folder its engines start in; of a linked task, the main repository's checkout. */
  path: string;
  /** Where it was before. The engines keep its older conversations under these. */
  earlierFolders?: string[];
  createdAt: number;
  lastActiveAt: number;
  color: string;
  kind: WorkspaceKind;

  /** Worktree: the root of the repository's main checkout. */
  repoRoot?: string;
  /** Worktree: the project that it was made from, where that is another folder than `repoRoot`. */
  sourceFolder?: string;
  /** Worktree: the branch checked out in it. */
  branch?: string;
  /** Worktree: the commit it started from. */
  baseRef?: string;
  /** Worktree: the source checkout had changes, which the tab lacks. */
  sourceWasDirty?: boolean;
  /** Worktree: false when it was adopted, and so is never removed with its tab. */
  managed?: boolean;
  /** Worktree: the task it was made for. */
  taskPrompt?: string;

  linkedTask?: LinkedTask;
  hostedBinding?: HostedBinding;
}

export const isHostedWorkspace = ({ kind, hostedBinding }: WorkspaceRecord): boolean =>
  kind === "hosted" || Boolean(hostedBinding);

/** The checkouts of a tab belong to its task, which keeps them where they are. */
export const canChangeFolder = ({ kind }: WorkspaceRecord): boolean =>
  kind !== "worktree" && kind !== "repoSet";

/** Of a task with a checkout of its own, the project that this was made from. */
export function sourceFolderOf({
  kind,
  repoRoot,
  sourceFolder = repoRoot,
  linkedTask,
}: WorkspaceRecord): string | undefined {
  const main = linkedTask?.repos.find(({ role }) => role === "main");
  if (main) return main.workPath === main.sourcePath ? undefined : main.sourcePath;
  return kind === "worktree" ? sourceFolder : undefined;
}

/** The project that a task's tab was made from; any other workspace itself. */
export function projectOf(workspaceId: string, workspaces: readonly WorkspaceRecord[]): string {
  const workspace = workspaces.find(({ id }) => id === workspaceId);
  const folder = workspace && sourceFolderOf(workspace);
  const there = workspaces.filter(({ path }) => folder && pathsEqual(path, folder));
  // A linked task that works in place is there, too.
  return (there.find(canChangeFolder) ?? there[0])?.id ?? workspaceId;
}

export interface WorkspaceRemovalResult {
  worktreeRemoved?: boolean;
  /** Checkouts that git refused to remove, usually because they hold changes. */
  preservedWorktreePaths?: string[];
}

export interface WorkspaceTabOptions {
  /** The tab's name and the label of its branch. */
  name?: string;
  /** The workspace whose repository the tab branches from; the active one by default. */
  sourceWorkspaceId?: string;
  forkSessionPath?: string;
  /** The task the tab is for; a worktree that already serves it is reused. */
  taskPrompt?: string;
  startOru?: boolean;
}
