/*
 * Works out the diff of a commit before it is made, together with a hash that tells whether
 * anything about it has changed since. Given paths are staged in a throwaway index and compared
 * with HEAD there, so the user's own index stays as it is. Without paths, the diff comes from the
 * real index or the working tree. Both ways yield a scope and a diff, which are hashed with HEAD
 * and the branch.
 */
import { sha256 } from "@main/util/digest";
import { gitDiffArgs } from "@shared/git/git-diff";
import { type CommittableSelection, commitSelection, resolveCommittablePaths } from "./commit-selection";
import { withThrowawayIndex } from "./git-index";
import { inspectIfRepository } from "./git-repository";
import { inputFields, readGit } from "./run-git";

const COMMIT_DIFF_OPTIONS = ["--binary", "--full-index", "--no-textconv", "--no-renames"];

export interface CommitDiffSnapshot {
  diff: string;
  /** Changes with the diff, the branch, HEAD and the folder. */
  fingerprint: string;
}

async function readSelectedPathsDiff(
  { worktreeRoot, paths }: CommittableSelection,
  head: string,
  workspace: string,
): Promise<string> {
  if (paths.length === 0) return "";
  return withThrowawayIndex(async (indexFile) => {
    const git = (args: string[], input?: string) =>
      readGit(args, worktreeRoot, { workspace, indexFile, input });
    // Before the first commit there is no HEAD to load, so the index starts empty.
    await git(["read-tree", head || "--empty"]);
    // The paths go through stdin, so their number can't exceed a command line. `--remove` records
    // a deleted file, and `--replace` lets a file take the place of a folder or the reverse.
    await git(["update-index", "--add", "--remove", "--replace", "-z", "--stdin"], inputFields(paths));
    return git(gitDiffArgs("--cached", ...COMMIT_DIFF_OPTIONS));
  });
}

async function readSelection(cwd: string, head: string, paths: string[], newFiles: string[]) {
  const selection = await resolveCommittablePaths(cwd, paths, newFiles);
  return { scope: selection.worktreeRoot, diff: await readSelectedPathsDiff(selection, head, cwd) };
}

async function readWorkspace(cwd: string) {
  const { autoStage, workspaceRoot } = await commitSelection(cwd);
  // `autoStage` means that nothing is staged, so the plain diff against the index is also one
  // against HEAD.
  const args = gitDiffArgs(...(autoStage ? [] : ["--cached"]), ...COMMIT_DIFF_OPTIONS, "--", ".");
  return { scope: workspaceRoot, diff: await readGit(args, cwd) };
}

/** Exactly what `commitAll` would record for the same paths, or null when it would record nothing. */
export async function readCommitDiff(
  cwd: string,
  paths?: string[],
  newFiles: string[] = [],
): Promise<CommitDiffSnapshot | null> {
  const repository = await inspectIfRepository(cwd);
  if (!repository?.branch) return null;
  const { head, branch } = repository;
  // An empty list is still a selection, and `resolveCommittablePaths` refuses it.
  const { scope, diff } = await (paths ? readSelection(cwd, head, paths, newFiles) : readWorkspace(cwd));
  if (!diff) return null;
  const identity = JSON.stringify([scope, head, branch, diff]);
  return { diff, fingerprint: sha256(identity) };
}
