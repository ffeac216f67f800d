import { runOneShot } from "@main/engine/process/run-one-shot";
import { t } from "@shared/i18n/translate";
import { isObject, isString } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import { untrustedEnv } from "./git-env";
import { describeCommandFailure } from "./run-git";
import { failStart } from "./start-git";

const COMMAND_TIMEOUT_MS = 30_000;
/** The rest of a command line can hold a pull request's title and body, which stay out of error texts. */
const COMMAND_LABEL_WORDS = 3;

/** The trimmed output of a program that ended with 0. */
export async function runCommand(
  program: string,
  args: string[],
  cwd: string,
  timeoutMs = COMMAND_TIMEOUT_MS,
): Promise<string> {
  const command = [program, ...args].slice(0, COMMAND_LABEL_WORDS).join(" ");
  // `gh` runs git in its turn, also for the polled status, and needs none of the folder's programs for that.
  const options = { cwd, timeoutMs, env: await untrustedEnv(cwd) };
  const run = await runOneShot({ file: program, args }, options).catch((error) =>
    failStart(error, `GitHub CLI (${program})`, cwd),
  );
  if (run.stopped === "timeout") throw new Error(t("errors.git.subprocessTimedOut", { command }));
  const output = run.stdout.trim() || run.stderr.trim();
  if (run.exitCode !== 0) throw new Error(describeCommandFailure(command, output));
  return output;
}

const textField = (json: unknown, name: string) => (isObject(json) && isString(json[name]) ? json[name] : "");

export async function resolvePullRequestHeadBranch(cwd: string, url: string): Promise<string | null> {
  const output = await runCommand("gh", ["pr", "view", url, "--json", "headRefName"], cwd);
  return textField(parseJson(output), "headRefName").trim() || null;
}

/** Fails on an answer that isn't JSON: read as empty, the description would be overwritten next. */
export async function readPullRequestBody(cwd: string, url: string): Promise<string> {
  return textField(JSON.parse(await runCommand("gh", ["pr", "view", url, "--json", "body"], cwd)), "body");
}

export async function updatePullRequestBody(cwd: string, url: string, body: string): Promise<void> {
  await runCommand("gh", ["pr", "edit", url, "--body", body], cwd);
}
