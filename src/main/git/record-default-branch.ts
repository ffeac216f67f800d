import { recordedDefaultBranch, trackingRef } from "./git-remotes";
import { remoteEnv } from "./remote-env";
import { runGit } from "./run-git";
import { startGit } from "./start-git";

/** Short, since it follows a push that the user waits for. */
const ANSWER_TIMEOUT_MS = 10_000;

/**
 * Asks for the main branch that pull requests go to, and notes it as a clone does. A remote that was added by hand lacks that,
 * as a fork's source mostly is, and so does a clone of a single other branch.
 */
export async function recordDefaultBranch(cwd: string, remote: string): Promise<void> {
  if (await recordedDefaultBranch(cwd, remote)) return;
  const options = { cwd, env: await remoteEnv(cwd), timeoutMs: ANSWER_TIMEOUT_MS };
  const { stdout } = await startGit(["ls-remote", "--symref", remote, "HEAD"], options);
  const branch = /^ref: refs\/heads\/(.+)\tHEAD$/m.exec(stdout)?.[1];
  if (!branch) return;
  const note = trackingRef({ remote, branch: "HEAD" });
  await runGit(["symbolic-ref", note, trackingRef({ remote, branch })], cwd);
}
