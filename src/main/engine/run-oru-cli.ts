/*
 * Runs a command-line tool once and turns each outcome into a result object. The tool is looked up
 * first, its arguments are adapted to its kind, and it is started with an environment built for
 * the same shell setting. A tool that can't start, a nonzero exit, a timeout and a thrown error
 * come back as a failure with text to show.
 */
import { missingFolderMessage } from "@main/util/missing-folder";
import type { RunResult } from "@main/util/run-program";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import { t } from "@shared/i18n/translate";
import type { OruCliResult } from "@shared/packages/types";
import { errorMessage } from "@shared/util/errors";
import { describeOruStartFailure } from "./lookup/failure-texts";
import { getOruCli, getOruCliForEngine } from "./lookup/oru-cli";
import { buildOruRunEnv } from "./process/oru-dotenv";
import { buildOruInvocation } from "./process/oru-launch";
import { runOneShot } from "./process/run-one-shot";

function failure(...texts: string[]): OruCliResult {
  const output = texts.filter(Boolean).join("\n").trim();
  return { success: false, output: output || t("errors.oru.commandFailedFallback") };
}

function describeEnd({ stopped }: RunResult, args: string[], timeoutMs: number): string {
  const command = args.join(" ");
  return stopped === "timeout"
    ? t("errors.oru.commandTimedOut", { commandType: command, timeoutMs })
    : `${t("errors.oru.commandFailedFallback")}: ${command}`;
}

/** Runs an engine's command-line tool once; without `engine`, the configured one. Never rejects. */
export async function runOruCli(
  args: string[],
  cwd: string,
  timeoutMs: number,
  engine?: AgentEngineKind,
): Promise<OruCliResult> {
  try {
    const cli = await (engine ? getOruCliForEngine(engine) : getOruCli());
    if (cli.failureReason) return failure(describeOruStartFailure(cli.failureReason));
    // For this kind, "remove x" becomes "plugin uninstall x"; other commands pass through as
    // given.
    const toolArgs =
      cli.kind === "quon" && args[0] === "remove" ? ["plugin", "uninstall", ...args.slice(1)] : args;
    const shell = cli.needsShell;
    const run = await runOneShot(buildOruInvocation(cli, toolArgs), {
      cwd,
      timeoutMs,
      shell,
      env: buildOruRunEnv(shell),
    });
    if (run.exitCode === 0) return { success: true, output: run.stdout + run.stderr };
    // The closing line names the arguments as they were really run, after whatever the tool
    // printed.
    return failure(run.stdout, run.stderr, describeEnd(run, toolArgs, timeoutMs));
  } catch (error) {
    // Node reports a missing working folder as if the program itself were missing, so the folder
    // is checked before the error's own text is used.
    return failure((await missingFolderMessage(cwd)) ?? errorMessage(error));
  }
}
