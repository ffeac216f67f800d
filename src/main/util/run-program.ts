import { type ChildProcess, spawn } from "node:child_process";
import { FORCE_KILL_TIMEOUT_MS, HAS_PROCESS_GROUPS, watchProcess } from "./reaper";

const DEFAULT_MAX_BUFFER = 10 * 1024 * 1024;
/** How long after a program's end its output streams may take to close. */
const LAST_OUTPUT_WAIT_MS = 1000;

export interface RunOptions {
  cwd?: string;
  /** The whole environment; the host's own when absent. */
  env?: NodeJS.ProcessEnv;
  /** Written to standard input, which is closed either way. */
  input?: string | Uint8Array;
  timeoutMs?: number;
  /** The most bytes kept of each output stream; a program that writes more is stopped. */
  maxBuffer?: number;
  /** Of the output, UTF-8 by default. "latin1" keeps every byte, as one character. */
  encoding?: BufferEncoding;
  /** Standard error is neither kept nor counted. */
  discardStderr?: boolean;
  signal?: AbortSignal;
  /** How it is told to end when we stop it; by default politely. */
  stopSignal?: NodeJS.Signals;
  /** A session of its own: it can't ask on the host's terminal, and its children end with it. */
  ownSession?: boolean;
  windowsVerbatimArguments?: boolean;
  /** Standard output as it arrives, until we stop the program. */
  onStdout?(chunk: Buffer): void;
  onSpawn?(child: ChildProcess): void;
}

type StopReason = "timeout" | "overflow" | "abort";

export interface RunResult {
  /** Null when a signal ended the program, and always when we stopped it. */
  exitCode: number | null;
  exitSignal?: NodeJS.Signals;
  stdout: string;
  stderr: string;
  /** Why we stopped the program; null when it ended by itself. */
  stopped: StopReason | null;
}

function createCollector(limit: number, onOverflow: () => void) {
  const chunks: Buffer[] = [];
  let room = limit;
  return {
    add(chunk: Buffer) {
      if (room > 0) chunks.push(chunk.subarray(0, room));
      room -= chunk.length;
      if (room < 0) onOverflow();
    },
    text: (encoding?: BufferEncoding) => Buffer.concat(chunks).toString(encoding),
  };
}

/**
 * Runs a program, never through a shell, and collects its output. While it runs, it and whatever it starts end with
 * the application, however that ends. Rejects only when it can't be started.
 */
export function runProgram(
  file: string,
  args: readonly string[],
  options: RunOptions = {},
): Promise<RunResult> {
  const { cwd, env, input, timeoutMs, signal, onStdout, windowsVerbatimArguments } = options;
  const { maxBuffer = DEFAULT_MAX_BUFFER } = options;
  // On Windows a detached child would open a console window.
  const detached = options.ownSession === true && HAS_PROCESS_GROUPS;

  return new Promise((resolve, reject) => {
    const child = spawn(file, args, { cwd, env, detached, windowsHide: true, windowsVerbatimArguments });
    // Also keeps late errors, such as a signal that can't be sent, from going unhandled.
    child.on("error", reject);
    if (child.pid === undefined) return;
    options.onSpawn?.(child);

    const watched = watchProcess(child.pid, { leadsGroup: detached });
    const stdout = createCollector(maxBuffer, () => stop("overflow"));
    const stderr = createCollector(maxBuffer, () => stop("overflow"));
    const abort = () => stop("abort");
    let stopped: StopReason | null = null;
    let timer = timeoutMs === undefined ? undefined : setTimeout(() => stop("timeout"), timeoutMs);

    function stop(reason: StopReason) {
      if (stopped) return;
      stopped = reason;
      void watched.end({ signal: options.stopSignal });
      clearTimeout(timer);
      timer = setTimeout(() => {
        child.kill("SIGKILL");
        closePipes();
      }, FORCE_KILL_TIMEOUT_MS);
    }

    // A grandchild, such as a job that a git hook left running, may hold them open for ever.
    function closePipes() {
      child.stdout.destroy();
      child.stderr.destroy();
    }

    child.stdout.on("data", (chunk: Buffer) => {
      stdout.add(chunk);
      if (!stopped) onStdout?.(chunk);
    });
    if (options.discardStderr) child.stderr.resume();
    else child.stderr.on("data", stderr.add);
    child.once("exit", () => {
      if (stopped) return;
      clearTimeout(timer);
      // One more turn of the event loop reads what is left, however late the timer fires.
      timer = setTimeout(() => setImmediate(closePipes), LAST_OUTPUT_WAIT_MS);
    });
    child.once("close", (code, exitSignal) => {
      clearTimeout(timer);
      watched.release();
      signal?.removeEventListener("abort", abort);
      resolve({
        exitCode: stopped ? null : code,
        ...(exitSignal && { exitSignal }),
        stdout: stdout.text(options.encoding),
        stderr: stderr.text(),
        stopped,
      });
    });
    // A program may end without reading its input.
    child.stdin.on("error", () => {});
    child.stdin.end(input);

    if (signal?.aborted) abort();
    else signal?.addEventListener("abort", abort);
  });
}
