import type { RepoRole } from "./repo-set";

/** "isolated": a new worktree per repository, all on one task branch. "inPlace": the user's own checkouts. */
export const LINKED_TASK_MODES = ["isolated", "inPlace"] as const;

export type LinkedTaskMode = (typeof LINKED_TASK_MODES)[number];

export interface LinkedRepo {
  name: string;
  role: RepoRole;
  sourcePath: string;
  /** The main checkout, also when `sourcePath` is itself a worktree. */
  repoRoot: string;
  /** Where the agent and the panels work: the new worktree, or `sourcePath` in place. */
  workPath: string;
  /** Null for a checkout in place whose HEAD was detached. */
  branch: string | null;
  /** The commit that the task began at; empty when there was none. Older tasks in place lack it. */
  baseRef?: string;
  /** The application made the worktree and may remove it. */
  managed: boolean;
  /** The source checkout had changes, which the worktree lacks. */
  sourceWasDirty?: boolean;
}

/** One conversation tab across the repositories of a set. It keeps its own copy of what it needs of the set. */
export interface LinkedTask {
  setId: string;
  setName: string;
  mode: LinkedTaskMode;
  repos: LinkedRepo[];
}

export interface LinkedTaskOptions {
  setId: string;
  mode: LinkedTaskMode;
  name?: string;
}

/** One row of a task's repository bar. */
export interface LinkedRepoStatus {
  name: string;
  role: RepoRole;
  workPath: string;
  branch: string | null;
  exists: boolean;
  focused: boolean;
  changedFiles: number;
  newFiles: string[];
  pullRequestUrl: string | null;
  sourceWasDirty: boolean;
  /** It has commits that are not pushed, or in no pull request; also when git can't tell. */
  unshipped?: true;
}

export function hasSomethingToShip(repos: readonly LinkedRepoStatus[]): boolean {
  return repos.some(({ exists, changedFiles, unshipped }) => exists && (changedFiles > 0 || unshipped));
}
