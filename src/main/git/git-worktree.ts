import { mkdir } from "node:fs/promises";
import { basename, dirname, join } from "node:path";
import { pathExists } from "@main/util/path-exists";
import { envWithSettings, newBranchEnv } from "./git-env";
import { branchOfRef } from "./git-repository";
import { gitValue, runGit } from "./run-git";
import { assertNoUnreportedWork } from "./unreported-work";

export interface GitWorktreeEntry {
  path: string;
  head: string | null;
  branch: string | null;
  bare: boolean;
}

function parseGitWorktrees(output: string): GitWorktreeEntry[] {
  const entries: GitWorktreeEntry[] = [];
  let open: GitWorktreeEntry | null = null;
  for (const line of output.split(/\r?\n/)) {
    const [key = ""] = line.split(" ", 1);
    const value = line.slice(key.length + 1);
    if (key === "worktree") {
      open = { path: value, head: null, branch: null, bare: false };
      entries.push(open);
    } else if (!open || line.trim() === "") open = null;
    else if (key === "HEAD") open.head = value || null;
    else if (key === "branch") open.branch = branchOfRef(value);
    else if (key === "bare") open.bare = true;
  }
  return entries;
}

/** The main checkout comes first. */
export async function listGitWorktrees(cwd: string): Promise<GitWorktreeEntry[]> {
  return parseGitWorktrees(await gitValue(["worktree", "list", "--porcelain"], cwd));
}

export function slugifyWorktreePart(text: string): string {
  const slug = text
    .normalize("NFKD")
    .replace(/[\u0300-\u036f]/g, "")
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, "-")
    .replace(/^-|-$/g, "");
  return slug || "tab";
}

export function worktreeTargetPath(worktreesDir: string, repoRoot: string, suffix: string): string {
  const slug = slugifyWorktreePart(basename(repoRoot));
  return join(worktreesDir, slug, `${slug}-${suffix}`);
}

export function worktreeBranchName(label: string, workspaceId: string): string {
  return `oru/${slugifyWorktreePart(label)}-${workspaceId.replace(/^ws-/, "")}`;
}

export async function createGitWorktree(options: { sourceCwd: string; targetPath: string; branch: string }) {
  const { sourceCwd, targetPath, branch } = options;
  await mkdir(dirname(targetPath), { recursive: true });
  await runGit(["worktree", "add", "-b", branch, targetPath, "HEAD"], sourceCwd, { env: newBranchEnv() });
}

/** Never forced: git refuses a worktree with changes, so they survive. */
export async function removeGitWorktree(repoRoot: string, worktreePath: string): Promise<void> {
  // Set to hide new files, git would take a worktree that holds only those for clean.
  const env = envWithSettings({ "status.showUntrackedFiles": "normal" });
  await runGit(["worktree", "remove", worktreePath], repoRoot, { env });
}

/** For a checkout that was worked in: removes it only when nothing is lost with it. */
export async function removeFinishedWorktree(repoRoot: string, worktreePath: string): Promise<void> {
  const isThere = await pathExists(worktreePath);
  if (isThere) await assertNoUnreportedWork(worktreePath);
  await removeGitWorktree(repoRoot, worktreePath).catch((error) => {
    // The user may have removed it, in the terminal.
    if (isThere) throw error;
  });
}

/** Never forced: git refuses a branch that isn't merged, so no commit is lost. */
export async function deleteMergedBranch(repoRoot: string, branch: string): Promise<void> {
  await runGit(["branch", "-d", branch], repoRoot);
}
