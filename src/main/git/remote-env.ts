import { envWithSettings } from "./git-env";
import { optionalGitValue } from "./run-git";

/** Patient, since some services say nothing while they work on what they got. */
const SILENT_HTTP_SECONDS = 300;
/** To the third question in a row without an answer, ssh ends. A server that is busy answers them. */
const SSH_QUESTION_SECONDS = 20;

/**
 * For git's talks with a remote. A line that died, as while the laptop slept, would hold them up for ever, and with them
 * every other git operation. Git and ssh notice that themselves when they are told to.
 */
export async function remoteEnv(cwd: string): Promise<NodeJS.ProcessEnv> {
  const env = envWithSettings({
    "http.lowSpeedLimit": "1",
    "http.lowSpeedTime": String(SILENT_HTTP_SECONDS),
  });
  const ownSsh =
    env.GIT_SSH_COMMAND || env.GIT_SSH || (await optionalGitValue(["config", "core.sshCommand"], cwd));
  if (!ownSsh) env.GIT_SSH_COMMAND = `ssh -o ServerAliveInterval=${SSH_QUESTION_SECONDS}`;
  return env;
}
