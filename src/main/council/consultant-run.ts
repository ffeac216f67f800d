import { once } from "node:events";
import { runOneShot } from "@main/engine/process/run-one-shot";
import { LineSplitter } from "@main/engine/rpc/line-splitter";
import type { CouncilAgentId } from "@shared/council/council-config";
import type { ConsultantResult } from "@shared/council/types";
import { t } from "@shared/i18n/translate";
import { errorMessage } from "@shared/util/errors";
import { buildConsultantLaunch, type ConsultantLaunch } from "./consultant-launch";
import { STREAM_READERS } from "./consultant-tools";

/** Far beyond any plan with all the events around it; only a tool gone wild prints more. */
const MAX_OUTPUT_BYTES = 256 * 1024 * 1024;

interface RunSetting {
  cwd: string;
  timeoutMs: number;
  /** Ends the tool before its time. */
  signal?: AbortSignal;
  onChunk(chunk: string): void;
}

function createPlanReader(id: CouncilAgentId, onChunk: RunSetting["onChunk"]) {
  const lines = new LineSplitter();
  let streamed = "";
  let final: string | undefined;

  function readLine(line: string): void {
    const text = STREAM_READERS[id](line);
    streamed += text.plan ?? "";
    final = text.final ?? final;
    const chunk = text.plan ?? text.display;
    if (chunk) onChunk(chunk);
  }

  return {
    read: (output: Buffer) => lines.push(output).forEach(readLine),
    finish(): string {
      lines.flush().forEach(readLine);
      return final ?? streamed;
    },
  };
}

async function askForPlan(
  id: CouncilAgentId,
  { invocation, shell, env }: ConsultantLaunch,
  prompt: string,
  { cwd, onChunk }: RunSetting,
  signal: AbortSignal,
): Promise<ConsultantResult> {
  const reader = createPlanReader(id, onChunk);
  // On standard input, the prompt has no length limit and no command interpreter ever reads it.
  const { exitCode, stdout, stderr, stopped } = await runOneShot(invocation, {
    cwd,
    env,
    shell,
    input: prompt,
    signal,
    maxBuffer: MAX_OUTPUT_BYTES,
    onStdout: reader.read,
  });
  if (stopped) throw new Error(stderr.trim());
  const plan = reader.finish();
  if (exitCode !== 0) throw new Error(stderr.trim() || stdout.trim() || `exit code ${exitCode}`);
  return { id, status: "contributed", plan: (plan || stdout).trim() };
}

/** Never rejects. The time limit counts from the tool's start; when it is up, the answer doesn't wait for its end. */
export async function runConsultant(
  id: CouncilAgentId,
  prompt: string,
  setting: RunSetting,
): Promise<ConsultantResult> {
  const limit = new AbortController();
  const timedOut = once(limit.signal, "abort").then((): ConsultantResult => ({ id, status: "timed-out" }));
  let timer: NodeJS.Timeout | undefined;
  try {
    const launch = await buildConsultantLaunch(id, setting.cwd);
    setting.signal?.throwIfAborted();
    timer = setTimeout(() => limit.abort(), setting.timeoutMs);
    const ended = setting.signal ? AbortSignal.any([limit.signal, setting.signal]) : limit.signal;
    return await Promise.race([timedOut, askForPlan(id, launch, prompt, setting, ended)]);
  } catch (error) {
    return { id, status: "errored", error: errorMessage(error) || t("errors.council.unknownError") };
  } finally {
    clearTimeout(timer);
  }
}
