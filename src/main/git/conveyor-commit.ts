import { gitDiffArgs } from "@shared/git/git-diff";
import { type CommitOptions, GIT_COMMIT_MESSAGE_CONFIG, type GitConveyorStatus } from "@shared/git/types";
import { t } from "@shared/i18n/translate";
import { commitSelection, resolveCommittablePaths } from "./commit-selection";
import { getGitConveyorStatus } from "./conveyor-status";
import { restoreIndexOnFailure } from "./git-index";
import { activeGitOperation, inspectGitRepository } from "./git-repository";
import {
  gitValue,
  inputFields,
  outputFields,
  PATHS_FROM_INPUT,
  readGit,
  runGit,
  runWithHooks,
} from "./run-git";

function checkedMessage(text: string): string {
  const message = text.trim();
  const max = GIT_COMMIT_MESSAGE_CONFIG.maxMessageLength;
  if (!message) throw new Error(t("errors.git.commitMessageRequired"));
  if (message.length > max) throw new Error(t("errors.git.commitMessageTooLong", { max }));
  return message;
}

async function assertCanCommit(cwd: string): Promise<void> {
  const { branch, status } = await inspectGitRepository(cwd);
  if (!branch) throw new Error(t("errors.git.detachedHeadCommit"));
  const operation = await activeGitOperation(cwd);
  if (operation) throw new Error(t("errors.git.operationInProgressCommit", { operation }));
  if (!status.trim()) throw new Error(t("errors.git.workingTreeClean"));
}

async function hasUnstagedTrackedChanges(cwd: string): Promise<boolean> {
  return (await readGit(["diff", "--name-only", "-z", "--", "."], cwd)) !== "";
}

async function commitWorkspace(cwd: string, message: string): Promise<unknown> {
  const commit = () => runWithHooks(["commit", "-m", message], cwd);
  if (!(await commitSelection(cwd)).autoStage) return commit();
  if (!(await hasUnstagedTrackedChanges(cwd))) throw new Error(t("errors.git.noTrackedChanges"));
  return restoreIndexOnFailure(cwd, async () => {
    await runGit(["add", "--update", "--", "."], cwd);
    await commit();
  });
}

/** Each path is marked as a name. Git's option for all of them would reach the hooks, whose "*.js" then finds no file. */
const runOn = (worktreeRoot: string, files: string[], ...args: string[]) =>
  runWithHooks([...args, ...PATHS_FROM_INPUT], worktreeRoot, {
    input: inputFields(files.map((file) => `:(literal)${file}`)),
  });

/**
 * When a hook formats the files of such a commit, git leaves them in the index as they were before: staged, that would undo
 * what was just committed.
 */
async function unstageFormerText(worktreeRoot: string, paths: string[]): Promise<void> {
  const list = async (args: string[]) => outputFields(await readGit(args, worktreeRoot));
  const staged = new Set(await list(gitDiffArgs("--cached", "--name-only", "-z", "--no-renames")));
  if (staged.size === 0) return;
  const recorded = await list(["diff-tree", "-r", "--root", "--no-commit-id", "--name-only", "-z", "HEAD"]);
  const outdated = [...new Set([...paths, ...recorded])].filter((path) => staged.has(path));
  if (outdated.length > 0) await runOn(worktreeRoot, outdated, "reset", "--quiet");
}

/** Whatever else is staged stays staged, and out of the commit. */
async function commitSelectedPaths(cwd: string, message: string, selected: string[], chosen?: string[]) {
  const { worktreeRoot, paths, newFiles } = await resolveCommittablePaths(cwd, selected, chosen);
  if (paths.length === 0) throw new Error(t("errors.git.noTrackedChanges"));
  const commit = () => runOn(worktreeRoot, paths, "commit", "-m", message, "--only");
  if (newFiles.length === 0) await commit();
  else
    await restoreIndexOnFailure(worktreeRoot, async () => {
      await runOn(worktreeRoot, newFiles, "add");
      await commit();
    });
  // The commit is made, whatever becomes of this.
  await unstageFormerText(worktreeRoot, paths).catch(() => {});
}

/** Commits the given paths; without them what is staged, else the tracked changes of the workspace folder. */
export async function commitAll(cwd: string, options: CommitOptions): Promise<GitConveyorStatus> {
  const message = checkedMessage(options.message);
  await assertCanCommit(cwd);
  if (options.paths) await commitSelectedPaths(cwd, message, options.paths, options.newFiles);
  else await commitWorkspace(cwd, message);
  return getGitConveyorStatus(cwd);
}

/** For a ship: all tracked changes, staged or not, and the chosen new files. */
export async function commitTracked(
  cwd: string,
  { message: text, newFiles: chosen }: { message: string; newFiles: string[] },
): Promise<GitConveyorStatus> {
  const message = checkedMessage(text);
  await assertCanCommit(cwd);
  await restoreIndexOnFailure(cwd, async () => {
    // Staged, a file in conflict would count as resolved. As it is, git refuses the commit.
    const conflicts = await gitValue(["ls-files", "--unmerged"], cwd);
    if (!conflicts) await runGit(["add", "--update", "--", "."], cwd);
    if (chosen.length > 0) {
      const { worktreeRoot, newFiles } = await resolveCommittablePaths(cwd, chosen, chosen);
      await runOn(worktreeRoot, newFiles, "add");
    }
    // Nothing is left when the files undo what was staged.
    if (!(await commitSelection(cwd)).autoStage) await runWithHooks(["commit", "-m", message], cwd);
  });
  return getGitConveyorStatus(cwd);
}
