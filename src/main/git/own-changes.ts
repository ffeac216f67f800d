import { gitDiffArgs } from "@shared/git/git-diff";
import {
  branchRemote,
  DEFAULT_PUSH_REMOTE,
  defaultBranchForRemote,
  gitConfig,
  pushUpstream,
  refExists,
  resolveBaseRemote,
  resolveUpstream,
  trackingRef,
} from "./git-remotes";
import { gitValue, readGit } from "./run-git";

/** What a merge only took over from one of its sides isn't shown. */
const COMMITTED_CHANGES = ["log", "--format=", "--cc", "--no-ext-diff", "--no-textconv", "--submodule=short"];

/** The first piece of output settles it, and stops git. A git that can't say counts as yes. */
const changeSomething = (commits: readonly string[], cwd: string) =>
  readGit([...COMMITTED_CHANGES, ...commits], cwd, { maxBuffer: 0 }).then(
    () => false,
    () => true,
  );

/** Whether the branch holds something else than where it has left `base`. */
const differsFrom = (base: string, cwd: string) =>
  readGit(gitDiffArgs("--quiet", `${base}...HEAD`), cwd).then(
    () => false,
    () => true,
  );

/** The main branches of where the work goes, and of where it is pushed. Both are known before the first push. */
async function mainBranches(cwd: string, branch: string): Promise<string[]> {
  const config = await gitConfig(cwd);
  const target = resolveBaseRemote(config, resolveUpstream(config, branch));
  const remotes = new Set([target, branchRemote(config, branch) ?? DEFAULT_PUSH_REMOTE]);
  const refs = [...remotes].map(async (remote) => {
    const branch = await defaultBranchForRemote(cwd, remote);
    const ref = remote && branch && trackingRef({ remote, branch });
    // A clone of a single other branch knows no more of it than the name.
    return ref && (await refExists(cwd, ref)) ? [ref] : [];
  });
  return (await Promise.all(refs)).flat();
}

/**
 * Whether a branch holds more than the commit `start` that it was made from, and what it was brought up to date with.
 * Commits alone don't tell: there are merges, and after a squash the base has none of the branch's own.
 */
export async function hasOwnChanges(cwd: string, branch: string, start?: string): Promise<boolean> {
  const bases = await mainBranches(cwd, branch);
  for (const base of bases) if (!(await differsFrom(base, cwd))) return false;
  // A rebase gives the commits from before the start other names.
  const commits = start ? ["--cherry-pick", "--right-only", `${start}...HEAD`] : ["HEAD"];
  return changeSomething([...commits, "--not", ...bases], cwd);
}

/** Whether the branch was published, and has undone since all that it held. */
export async function hasTakenBack(cwd: string, branch: string | null): Promise<boolean> {
  if (!branch || !(await pushUpstream(cwd, branch, resolveUpstream(await gitConfig(cwd), branch))))
    return false;
  const [base] = await mainBranches(cwd, branch);
  if (!base || (await differsFrom(base, cwd))) return false;
  const parting = await gitValue(["merge-base", base, "HEAD"], cwd);
  return changeSomething(["--ancestry-path", `${parting}..HEAD`], cwd);
}
