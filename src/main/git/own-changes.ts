import { gitDiffArgs } from "@shared/git/git-diff";
import {
  branchRemote,
  DEFAULT_PUSH_REMOTE,
  defaultBranchForRemote,
  gitConfig,
  resolveBaseRemote,
  resolveUpstream,
} from "./git-remotes";
import { readGit } from "./run-git";

/** What a merge only took over from one of its sides isn't shown. */
const COMMITTED_CHANGES = ["log", "--format=", "--cc", "--no-ext-diff", "--no-textconv", "--submodule=short"];

/** The main branches of where the work goes, and of where it is pushed. Both are known before the first push. */
async function mainBranches(cwd: string, branch: string): Promise<string[]> {
  const config = await gitConfig(cwd);
  const target = resolveBaseRemote(config, resolveUpstream(config, branch));
  const remotes = new Set([target, branchRemote(config, branch) ?? DEFAULT_PUSH_REMOTE]);
  const refs = [...remotes].map(async (remote) => {
    const name = await defaultBranchForRemote(cwd, remote);
    return name ? [`refs/remotes/${remote}/${name}`] : [];
  });
  return (await Promise.all(refs)).flat();
}

/**
 * Whether a branch holds more than the commit `start` that it was made from, and what it was brought up to date with.
 * Commits alone don't tell: there are merges, and after a squash the base has none of the branch's own. A git that can't say
 * counts as yes.
 */
export async function hasOwnChanges(cwd: string, branch: string, start?: string): Promise<boolean> {
  const bases = await mainBranches(cwd, branch);
  for (const base of bases) {
    const differs = readGit(gitDiffArgs("--quiet", `${base}...HEAD`), cwd).then(
      () => false,
      () => true,
    );
    if (!(await differs)) return false;
  }
  // A rebase gives the commits from before the start other names.
  const commits = start ? ["--cherry-pick", "--right-only", `${start}...HEAD`] : ["HEAD"];
  // The first piece of output settles it, and stops git.
  return readGit([...COMMITTED_CHANGES, ...commits, "--not", ...bases], cwd, { maxBuffer: 0 }).then(
    () => false,
    () => true,
  );
}
