import { type RunOptions, type RunResult, runProgram } from "@main/util/run-program";
import type { Invocation } from "./cmd-escape";

interface OneShotOptions extends Omit<RunOptions, "ownSession" | "windowsVerbatimArguments"> {
  /** Starts it through cmd.exe; the invocation must then come from `escapeCmdSpawn`. */
  shell?: boolean;
}

function throughCmd({ file, args }: Invocation): Invocation {
  return {
    file: process.env.ComSpec ?? "cmd.exe",
    args: ["/d", "/s", "/c", `"${[file, ...args].join(" ")}"`],
  };
}

/** One run of an engine, a consultant or a probe, to its end. Rejects only when the program can't be started. */
export function runOneShot(
  invocation: Invocation,
  { shell, ...options }: OneShotOptions = {},
): Promise<RunResult> {
  const { file, args } = shell ? throughCmd(invocation) : invocation;
  return runProgram(file, args, { ...options, ownSession: true, windowsVerbatimArguments: shell });
}
