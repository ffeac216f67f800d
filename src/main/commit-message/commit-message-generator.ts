// One run of an engine in print mode, without session or tools, in an empty folder.
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { getOruCliForEngine, type OruCli } from "@main/engine/lookup/oru-cli";
import { buildOruRunEnv } from "@main/engine/process/oru-dotenv";
import { buildOruInvocation } from "@main/engine/process/oru-launch";
import { runOneShot } from "@main/engine/process/run-one-shot";
import { LineSplitter } from "@main/engine/rpc/line-splitter";
import { appLog } from "@main/log/app-log";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import { GIT_COMMIT_MESSAGE_CONFIG } from "@shared/git/types";
import { errorCode } from "@shared/util/errors";
import { isObject } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";
import { buildCommitMessagePrompt, SYSTEM_PROMPT } from "./commit-message-prompt";
import { readCommitSubject } from "./commit-subject";
import { asGenerationError, CommitMessageGenerationError, generationFailed } from "./generation-error";

const TEMP_FOLDER_PREFIX = "oru-commit-message-";

/**
 * The Record type makes a new engine kind a compile error until it has its own flags here, since
 * the two engines don't share them.
 */
const NO_PROJECT_CONTEXT: Record<AgentEngineKind, string[]> = {
  oru: ["--no-prompt-templates", "--no-context-files"],
  quon: ["--no-rules", "--no-title", "--no-lsp"],
};

export interface CommitMessageModel {
  engine: AgentEngineKind;
  /** Null leaves the choice to the engine. */
  selection: { provider: string; model: string } | null;
}

/** Extensions stay on, since one of them may bring the provider. */
function buildCommitMessageArgs({ engine, selection }: CommitMessageModel): string[] {
  // The prompt is not among the arguments, as it goes in through standard input. With a null
  // selection neither `--provider` nor `--model` is passed.
  return [
    ...["-p", "--mode", "json", "--no-session", "--no-tools", "--no-skills"],
    ...NO_PROJECT_CONTEXT[engine],
    ...(selection ? ["--provider", selection.provider, "--model", selection.model] : []),
    ...["--thinking", "off", "--system-prompt", SYSTEM_PROMPT],
  ];
}

/** The events it printed. An engine with extensions may stay alive after its answer, so that is where the run ends. */
async function runCommitMessageEngine(
  cli: OruCli,
  args: string[],
  cwd: string,
  prompt: string,
  signal: AbortSignal,
) {
  const { maxOutputBytes, timeoutMs } = GIT_COMMIT_MESSAGE_CONFIG;
  // Kept apart from the caller's signal, so that after the run a cancelled one can be told from
  // one that was ended because its answer had come.
  const answered = new AbortController();
  const lines = new LineSplitter();
  const events: Record<string, unknown>[] = [];
  // Stores the whole batch before it aborts, so the `agent_end` event itself, which may carry the
  // answer, is among the events.
  function read(complete: string[]) {
    const arrived = complete.map((line) => parseJson(line)).filter(isObject);
    for (const event of arrived) events.push(event);
    if (arrived.some(({ type }) => type === "agent_end")) answered.abort();
  }

  const { stopped, exitCode, exitSignal } = await runOneShot(buildOruInvocation(cli, args), {
    cwd,
    env: buildOruRunEnv(cli.needsShell),
    shell: cli.needsShell,
    input: prompt,
    timeoutMs,
    maxBuffer: maxOutputBytes,
    discardStderr: true,
    signal: AbortSignal.any([signal, answered.signal]),
    stopSignal: "SIGKILL",
    // A chunk may end in the middle of a line. The splitter holds that rest back until the next
    // chunk or the final flush.
    onStdout: (chunk) => read(lines.push(chunk)),
  }).catch((error) => {
    throw errorCode(error) === "ENOENT"
      ? new CommitMessageGenerationError("engine-unavailable", "executable not found")
      : generationFailed("spawn failed");
  });

  // Comes before the other checks, so a cancelled run fails as cancelled whatever else happened to
  // it. An answered run passes, as only its own controller was aborted.
  signal.throwIfAborted();
  if (stopped === "timeout") throw new CommitMessageGenerationError("timed-out", "timed out");
  if (stopped === "overflow") throw generationFailed("output too large");
  // A run killed after `agent_end` can't show exit code 0, so the code counts only when nothing
  // stopped the run. Where it is null, the reason names the signal, such as "exit SIGTERM".
  if (!stopped && exitCode !== 0) throw generationFailed(`exit ${exitCode ?? exitSignal}`);
  // The last line may lack its newline and would be lost without this.
  read(lines.flush());
  return events;
}

async function askEngine(diff: string, model: CommitMessageModel, signal: AbortSignal): Promise<string> {
  signal.throwIfAborted();
  const cli = await getOruCliForEngine(model.engine);
  if (cli.failureReason) throw new CommitMessageGenerationError("engine-unavailable", cli.failureReason.kind);
  const folder = await mkdtemp(join(tmpdir(), TEMP_FOLDER_PREFIX));
  try {
    // Looking up the engine and making the folder took time in which the user may have cancelled.
    // Inside the `try`, so the folder goes away in that case too.
    signal.throwIfAborted();
    const args = buildCommitMessageArgs(model);
    // The await has to stay inside the `try`: a bare promise returned from here would let
    // `finally` remove the folder while the engine still runs in it.
    return readCommitSubject(
      await runCommitMessageEngine(cli, args, folder, buildCommitMessagePrompt(diff), signal),
    );
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}

/** Fails with a `CommitMessageGenerationError`, which is logged, or quietly when the signal cancels. */
export function generateCommitMessage(
  diff: string,
  model: CommitMessageModel,
  signal: AbortSignal,
): Promise<string> {
  return askEngine(diff, model, signal).catch((error) => {
    // A cancelled request passes its error on as it is, without a log entry.
    if (signal.aborted) throw error;
    const failure = asGenerationError(error);
    const { code, reason } = failure;
    // Only the code and the reason are logged. An error of another kind appears as "unexpected
    // error", without its own text.
    appLog.warn("git", "Commit message generation failed", { engine: model.engine, code, reason });
    throw failure;
  });
}
