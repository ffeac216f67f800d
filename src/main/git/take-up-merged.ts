import { gitDiffArgs } from "@shared/git/git-diff";
import type { GitConveyorStatus } from "@shared/git/types";
import { getGitConveyorStatus } from "./conveyor-status";
import { withThrowawayIndex } from "./git-index";
import { gitConfig, trackingRef } from "./git-remotes";
import { mergedCommits } from "./merged-pull-request";
import { pullRequestRoute } from "./open-pull-request";
import { remoteEnv } from "./remote-env";
import { gitValue, optionalGitValue, outputLines, readGit, runGit } from "./run-git";

const PATCH_ARGS = gitDiffArgs("--binary", "--full-index", "--no-textconv");

/** Whether the files of a commit are as this patch has left them. */
const holds = (commit: string, patch: string, cwd: string) =>
  withThrowawayIndex(async (indexFile) => {
    await readGit(["read-tree", commit], cwd, { indexFile });
    const undo = ["apply", "--cached", "--check", "--reverse", "--whitespace=nowarn"];
    return readGit(undo, cwd, { indexFile, input: patch }).then(
      () => true,
      () => false,
    );
  });

/** The last of these commits that the branch has got since it parted from `base`, with all that it had changed by then. */
async function findMerged(merged: ReadonlySet<string>, base: string, cwd: string) {
  const parting = await optionalGitValue(["merge-base", base, "HEAD"], cwd);
  if (!parting) return null;
  const since = await gitValue(["rev-list", "--ancestry-path", `${parting}..HEAD`], cwd);
  const last = outputLines(since).find((commit) => merged.has(commit));
  return last ? { last, patch: await readGit([...PATCH_ARGS, parting, last], cwd) } : null;
}

/**
 * Takes up the main branch where that got this one as a single new commit, of which something was changed back here since.
 * Git doesn't know that the two are the same: merging the next pull request would leave that as it is, or end in a conflict.
 */
export async function takeUpMerged(cwd: string, status: GitConveyorStatus): Promise<GitConveyorStatus> {
  const { branch, baseBranch, upstreamBranch } = status;
  if (!branch || !baseBranch || !upstreamBranch) return status;
  const { baseRemote } = await pullRequestRoute(cwd, await gitConfig(cwd), branch);
  const merged = await mergedCommits(cwd, branch);
  if (!baseRemote || merged.size === 0) return status;

  const base = trackingRef({ remote: baseRemote, branch: baseBranch });
  const fetch = ["fetch", baseRemote, `+refs/heads/${baseBranch}:${base}`];
  // What lies there already may do. If not, the push tells why the remote can't be reached.
  await runGit(fetch, cwd, { env: await remoteEnv(cwd) }).catch(() => {});
  const found = await findMerged(merged, base, cwd);
  if (!found || (await holds("HEAD", found.patch, cwd)) || !(await holds(base, found.patch, cwd)))
    return status;

  const message = ["-m", `Merge ${baseRemote}/${baseBranch}`];
  const parents = ["-p", found.last, "-p", base];
  const { stdout } = await runGit(["commit-tree", `${base}^{tree}`, ...parents, ...message], cwd);
  await runGit(["merge", "--no-ff", ...message, stdout.trim()], cwd).catch(() =>
    // What others have changed in the same lines is for the user to decide, in the pull request.
    runGit(["merge", "--abort"], cwd).catch(() => {}),
  );
  return getGitConveyorStatus(cwd);
}
