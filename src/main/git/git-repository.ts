import { realpath } from "node:fs/promises";
import { basename, dirname, resolve } from "node:path";
import { pathExists } from "@main/util/path-exists";
import { t } from "@shared/i18n/translate";
import { gitValue, isMissingRepositoryError, optionalGitValue, outputLines, readGit } from "./run-git";

export const LOCAL_BRANCH_PREFIX = "refs/heads/";

/** Files under the git directory that mark an operation in progress; the first that exists names it. */
const GIT_OPERATION_MARKERS = [
  ["MERGE_HEAD", "merge"],
  ["CHERRY_PICK_HEAD", "cherry-pick"],
  ["REVERT_HEAD", "revert"],
  ["rebase-merge", "rebase"],
  ["rebase-apply", "rebase"],
  ["BISECT_LOG", "bisect"],
] as const;

export interface GitRepositoryInfo {
  /** The main checkout, also when a linked worktree was inspected. */
  repoRoot: string;
  /** Empty before the first commit. */
  head: string;
  /** Null when HEAD is detached. */
  branch: string | null;
  /** Porcelain text, one row per changed or untracked file. */
  status: string;
}

export function branchOfRef(ref: string): string | null {
  return (ref.startsWith(LOCAL_BRANCH_PREFIX) ? ref.slice(LOCAL_BRANCH_PREFIX.length) : ref) || null;
}

/** The git directory of a submodule or a bare repository lies among those of others, so it stands for itself. */
function repositoryRoot(commonDir: string): string {
  return basename(commonDir).startsWith(".") ? dirname(commonDir) : commonDir;
}

export async function inspectGitRepository(cwd: string): Promise<GitRepositoryInfo> {
  const worktreeRoot = await gitValue(["rev-parse", "--show-toplevel"], cwd);
  if (!worktreeRoot) throw new Error("Git returned an empty worktree root");
  const [commonDir, head, ref, status] = await Promise.all([
    gitValue(["rev-parse", "--git-common-dir"], cwd),
    optionalGitValue(["rev-parse", "--verify", "HEAD"], cwd),
    optionalGitValue(["symbolic-ref", "--quiet", "HEAD"], cwd),
    readGit(["status", "--porcelain=v1", "--untracked-files=all"], cwd),
  ]);
  const repoRoot = repositoryRoot(await resolveGitPath(cwd, commonDir));
  return { repoRoot, head: head ?? "", branch: branchOfRef(ref ?? ""), status };
}

/** `meant`: the branch that the user was shown. The agent may have switched to another since. */
export function assertBranch(branch: string | null, meant: string | undefined): void {
  if (meant !== undefined && branch !== meant)
    throw new Error(t("errors.git.branchChanged", { branch: meant }));
}

/** Null outside a repository. */
export function inspectIfRepository(cwd: string): Promise<GitRepositoryInfo | null> {
  return inspectGitRepository(cwd).catch((error) => {
    if (isMissingRepositoryError(error)) return null;
    throw error;
  });
}

/** Git climbs from where the folder really lies, which is elsewhere when it was reached through a link. */
export async function resolveGitPath(cwd: string, printed: string): Promise<string> {
  return resolve(printed.startsWith("..") ? await realpath(cwd) : cwd, printed);
}

export async function physicalWorktreeRoot(cwd: string): Promise<string> {
  const printed = await readGit(["rev-parse", "--show-toplevel"], cwd);
  return realpath(printed.replace(/\r?\n$/, ""));
}

/** The merge, rebase or the like that the checkout is in the middle of. */
export async function activeGitOperation(cwd: string): Promise<string | null> {
  const questions = GIT_OPERATION_MARKERS.flatMap(([marker]) => ["--git-path", marker]);
  const paths = outputLines((await optionalGitValue(["rev-parse", ...questions], cwd)) ?? "");
  const present = await Promise.all(paths.map((path) => resolveGitPath(cwd, path).then(pathExists)));
  return GIT_OPERATION_MARKERS.find((_, index) => present[index])?.[1] ?? null;
}

/** What only a detached HEAD holds, and is lost from sight once that moves on. Zero on a branch. */
export async function countCommitsOutsideRefs(cwd: string): Promise<number> {
  if (await optionalGitValue(["symbolic-ref", "--quiet", "HEAD"], cwd)) return 0;
  return Number(await gitValue(["rev-list", "--count", "HEAD", "--not", "--glob=refs/*"], cwd));
}
