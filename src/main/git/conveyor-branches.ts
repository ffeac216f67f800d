import type { GitConveyorStatus } from "@shared/git/types";
import { t } from "@shared/i18n/translate";
import { withChangesElsewhere } from "./changes-elsewhere";
import { getGitConveyorStatus } from "./conveyor-status";
import { newBranchEnv } from "./git-env";
import {
  activeGitOperation,
  countCommitsOutsideRefs,
  type GitRepositoryInfo,
  inspectGitRepository,
  physicalWorktreeRoot,
} from "./git-repository";
import {
  GitCommandError,
  isMissingRepositoryError,
  optionalGitValue,
  outputLines,
  readGit,
  runGit,
} from "./run-git";

/** Git refused to touch files in its way; its fatal errors end with 128. */
const GIT_SWITCH_REFUSED_EXIT_CODE = 1;
const GIT_LISTED_PATH_PREFIX = "\t";

/** An expected refusal that the user can act on, as opposed to a failure. */
export class GitSwitchRefusal extends Error {
  override readonly name = "GitSwitchRefusal";
}

/** The user may insist. */
export class CommitsLeftRefusal extends GitSwitchRefusal {}

export function listLocalBranches(cwd: string): Promise<string[]> {
  const args = ["for-each-ref", "--sort=refname", "--format=%(refname:lstrip=2)", "refs/heads/"];
  return readGit(args, cwd).then(outputLines, (error) => {
    if (isMissingRepositoryError(error)) return [];
    throw error;
  });
}

async function changesRefusal(cwd: string): Promise<GitSwitchRefusal> {
  const text = t("errors.git.commitBeforeSwitch");
  return new GitSwitchRefusal(await withChangesElsewhere(text, cwd, ["tracked", "untracked"]));
}

/** Explains a switch that git refused over files it doesn't show as changes, such as ignored ones. */
async function ignoredFilesRefusal(
  cwd: string,
  branch: string,
  before: GitRepositoryInfo,
  error: unknown,
): Promise<GitSwitchRefusal | null> {
  if (!(error instanceof GitCommandError) || error.exitCode !== GIT_SWITCH_REFUSED_EXIT_CODE) return null;
  const listed = outputLines(error.stderr).filter((line) => line.startsWith(GIT_LISTED_PATH_PREFIX));
  if (listed.length === 0) return null;

  const after = await inspectGitRepository(cwd);
  if (after.branch !== before.branch || after.head !== before.head) return null;
  if (after.status.trim()) return changesRefusal(cwd);
  const files = [...new Set(listed)].map((line) => line.slice(GIT_LISTED_PATH_PREFIX.length)).join("\n");
  return new GitSwitchRefusal(t("errors.git.ignoredFilesBlockSwitch", { branch, files }));
}

/** Any change blocks a switch, untracked files too, so work in progress never moves to another branch. */
export async function switchLocalBranch(
  cwd: string,
  branch: string,
  leaveCommits = false,
): Promise<GitConveyorStatus> {
  if (branch.startsWith("-") || !(await listLocalBranches(cwd)).includes(branch)) {
    throw new GitSwitchRefusal(t("errors.git.localBranchRequired"));
  }
  const operation = await activeGitOperation(cwd);
  if (operation) throw new GitSwitchRefusal(t("errors.git.operationInProgressSwitch", { operation }));
  const before = await inspectGitRepository(cwd);
  if (before.status.trim()) throw await changesRefusal(cwd);
  const count = leaveCommits ? 0 : await countCommitsOutsideRefs(cwd);
  if (count > 0) throw new CommitsLeftRefusal(t("errors.git.switchLeavesCommits", { count, branch }));

  try {
    await runGit(["switch", "--no-guess", "--no-overwrite-ignore", "--", branch], cwd);
  } catch (error) {
    throw (await ignoredFilesRefusal(cwd, branch, before, error)) ?? error;
  }
  return getGitConveyorStatus(cwd);
}

async function isValidBranchName(cwd: string, name: string): Promise<boolean> {
  // Git expands shorthands such as @{-1}; only a name that comes back unchanged is one.
  return (
    !name.startsWith("-") && (await optionalGitValue(["check-ref-format", "--branch", name], cwd)) === name
  );
}

/** Uncommitted changes come along: the new branch starts at the same commit. */
export async function createLocalBranch(cwd: string, name: string): Promise<GitConveyorStatus> {
  if (!(await isValidBranchName(cwd, name))) {
    throw new GitSwitchRefusal(t("errors.git.branchNameInvalid", { name }));
  }
  if ((await listLocalBranches(cwd)).includes(name)) {
    throw new GitSwitchRefusal(t("errors.git.branchExists", { name }));
  }
  const operation = await activeGitOperation(cwd);
  if (operation) throw new GitSwitchRefusal(t("errors.git.operationInProgressCreateBranch", { operation }));

  // Fails in a folder that git, but not we, would take for a repository.
  await physicalWorktreeRoot(cwd);
  await runGit(["switch", "--create", name], cwd, { env: newBranchEnv() });
  return getGitConveyorStatus(cwd);
}
