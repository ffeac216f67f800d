import { type RunOptions, runProgram } from "@main/util/run-program";
import type { CommsEnvelope } from "@shared/comms/comms-request";
import type { TopicRequest } from "@shared/comms/topic-request";
import { isObject } from "@shared/util/guards";
import { parseJson } from "@shared/util/json";

const MIB = 1024 * 1024;

const READ_LIMITS = { timeoutMs: 60_000, maxBuffer: 8 * MIB };
/** Asking the sources takes long. What was done by then counts. */
const LONG_RUN_LIMITS = { timeoutMs: 180_000, maxBuffer: 8 * MIB };
const TOPIC_LIMITS = { timeoutMs: 120_000, maxBuffer: 12 * MIB };

const FAILED = "Comms is unavailable or the request failed; check comms doctor locally.";
const UNSUPPORTED = "Comms returned an unsupported response.";
const TOPIC_FAILED = "Topic request failed. Reload current evidence or use manual correction.";
const TOPIC_UNAVAILABLE = "Topic service unavailable";

const DETAILS = ["detail", "memos_detail", "calls_detail"];

/** What the comms tool sends about the mail that the reader of a topic has opened. */
interface ReaderObservation {
  op: "observe_reader";
  request_id: string;
  source_id: string;
  result: CommsEnvelope;
}

/** Of a run that may end early, whatever it had printed. */
async function printed(
  executable: string,
  args: string[],
  allowPartial: boolean,
  signal?: AbortSignal,
): Promise<string> {
  const limits = allowPartial ? LONG_RUN_LIMITS : READ_LIMITS;
  const run = await runProgram(executable, args, { ...limits, signal }).catch((cause: unknown) => {
    throw new Error(FAILED, { cause });
  });
  if (run.exitCode !== 0 && !allowPartial) throw new Error(FAILED);
  return run.stdout;
}

function readReply(stdout: string, versions: number[], operations: string[]): CommsEnvelope | undefined {
  const reply = parseJson(stdout);
  const isExpected =
    isObject(reply) &&
    versions.includes(reply.schema_version as number) &&
    operations.includes(reply.operation as string);
  return isExpected ? (reply as CommsEnvelope) : undefined;
}

/** One run of the comms tool, which inherits the host's environment and with it the choice of index. */
export async function runCommsTool(
  executable: string,
  args: string[],
  expected: string,
  { allowPartial = false, signal }: { allowPartial?: boolean; signal?: AbortSignal } = {},
): Promise<CommsEnvelope> {
  const stdout = await printed(executable, args, allowPartial, signal);
  const reply = readReply(stdout, [1, 2], expected === "detail" ? DETAILS : [expected]);
  if (!reply) throw new Error(UNSUPPORTED);
  return reply;
}

/** Topics are asked for over standard input, as a recording doesn't fit on a command line. */
export function runTopicTool(
  executable: string,
  request: TopicRequest | ReaderObservation,
  signal?: AbortSignal,
): Promise<CommsEnvelope> {
  return new Promise((resolve, reject) => {
    const unavailable = () => reject(new Error(TOPIC_UNAVAILABLE));
    const options: RunOptions = {
      ...TOPIC_LIMITS,
      signal,
      input: JSON.stringify(request),
      // The tool ended before it had read the request.
      onSpawn: ({ stdin }) => stdin?.on("error", unavailable),
    };
    runProgram(executable, ["topics", "--json"], options).then(({ exitCode, stdout }) => {
      const reply = exitCode === 0 ? readReply(stdout, [1], [`topic_${request.op}`]) : undefined;
      if (reply) resolve(reply);
      else reject(new Error(TOPIC_FAILED));
    }, unavailable);
  });
}
