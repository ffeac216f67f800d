import { runOneShot } from "@main/engine/process/run-one-shot";
import { LineSplitter } from "@main/engine/rpc/line-splitter";
import type { CouncilAgentId } from "@shared/council/council-config";
import type { ConsultantResult } from "@shared/council/types";
import { t } from "@shared/i18n/translate";
import { errorMessage } from "@shared/util/errors";
import { consultantLaunch } from "./consultant-launch";
import { parseStreamLine } from "./consultant-tools";

/** Far beyond any plan with all the events around it; only a tool gone wild prints more. */
const MAX_OUTPUT_BYTES = 256 * 1024 * 1024;

interface RunSetting {
  cwd: string;
  timeoutMs: number;
  onChunk(chunk: string): void;
}

function createPlanReader(id: CouncilAgentId, onChunk: RunSetting["onChunk"]) {
  const lines = new LineSplitter();
  let streamed = "";
  let final: string | undefined;

  function readLine(line: string): void {
    const text = parseStreamLine(id, line);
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

async function askForPlan(id: CouncilAgentId, prompt: string, setting: RunSetting, signal: AbortSignal) {
  const { invocation, shell, env } = await consultantLaunch(id);
  const reader = createPlanReader(id, setting.onChunk);
  // On standard input, the prompt has no length limit and no command interpreter ever reads it.
  const { exitCode, stdout, stderr, stopped } = await runOneShot(invocation, {
    cwd: setting.cwd,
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
  return (plan || stdout).trim();
}

/** Never rejects. At the time limit it answers at once, without waiting for the tool to end. */
export function runConsultant(
  id: CouncilAgentId,
  prompt: string,
  setting: RunSetting,
): Promise<ConsultantResult> {
  return new Promise((resolve) => {
    const limit = new AbortController();
    const timer = setTimeout(() => {
      limit.abort();
      resolve({ id, status: "timed-out" });
    }, setting.timeoutMs);

    askForPlan(id, prompt, setting, limit.signal)
      .then(
        (plan) => resolve({ id, status: "contributed", plan }),
        (error) =>
          resolve({ id, status: "errored", error: errorMessage(error) || t("errors.council.unknownError") }),
      )
      .finally(() => clearTimeout(timer));
  });
}
