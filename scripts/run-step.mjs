import { spawn } from "node:child_process";
import { once } from "node:events";
import { isWindows, ROOT } from "./project.mjs";

const SIGNALS = ["SIGINT", "SIGTERM", "SIGHUP"];
/** npm would first carry on to the end of what it is at, for a minute or more. */
const PATIENCE_MS = 3000;

/** Runs a step in view of the user, for its exit code. Interrupted, it leaves nothing running behind the prompt, and has none. */
export async function finishStep(program, args, options = {}) {
  // In a group of its own, so that a signal from here reaches all that it started.
  const step = spawn(program, args, { cwd: ROOT, stdio: "inherit", detached: !isWindows, ...options });
  const end = (signal) => (isWindows ? step.kill(signal) : process.kill(-step.pid, signal));
  /** Set once there was a signal. */
  let timer;
  function handOn(signal) {
    end(signal);
    timer ??= setTimeout(end, PATIENCE_MS, "SIGKILL");
  }
  for (const signal of SIGNALS) process.on(signal, handOn);
  const [status] = await once(step, "exit");
  for (const signal of SIGNALS) process.off(signal, handOn);
  return timer ? null : status;
}

/** Says what is done, and goes on with a dot a second while the work itself says nothing. */
export async function showWork(text, work) {
  process.stdout.write(text);
  const dots = setInterval(() => process.stdout.write("."), 1000);
  try {
    return await work();
  } finally {
    clearInterval(dots);
    process.stdout.write("\n");
  }
}

/** Ends this script when the step fails. */
export async function runStep(...step) {
  const status = await finishStep(...step);
  if (status !== 0) process.exit(status ?? 1);
}
