/*
 * Runs the engine as a lasting process that answers commands, with scripted faults on the way up.
 * `serve` sets up the handling of signals and end of input and starts reading commands before it
 * waits, crashes or loads anything. Early commands queue up until extensions are loaded and the
 * session is open; then they are handled in order of arrival, and later ones directly.
 */
import { spawn } from "node:child_process";
import { dispatch, runCommand } from "./commands/dispatch.js";
import { loadExtensions } from "./extensions.js";
import { log } from "./log.js";
import { isQuon, options } from "./options.js";
import { countCrashingStart, script, waitAsScripted } from "./script.js";
import { openSession, state } from "./state.js";
import { exit, MAX_FRAME_BYTES, MAX_REASSEMBLED_FRAME_BYTES, onCommand, send } from "./wire.js";
import { loadWorkflowsExtension } from "./workflows.js";

const PROBE_ID = "__startup_probe__";

function endWhenTold({ ignoreTerm }) {
  let ending = false;
  const end = (signal) => {
    log("signal", { signal });
    // The first signal or end of input ends the process and repeats are only logged; with
    // `ignoreTerm` all of them are only logged.
    if (ignoreTerm || ending) return;
    ending = true;
    if (isQuon) state.session?.append("custom", { customType: "session_exit" });
    exit(0);
  };
  process.on("SIGTERM", () => end("SIGTERM"));
  process.stdin.on("end", () => end("end-of-input"));
  // Keeps the event loop busy, so the process outlives the end of its input.
  if (ignoreTerm) setInterval(() => {}, 60_000);
}

/** A descendant outside the engine's process group, as a language server or a subagent would be. */
function startHelper() {
  const helper = spawn("sleep", ["600"], { detached: true, stdio: "ignore" });
  // Without this the running helper would keep the engine's own event loop alive.
  helper.unref();
  log("child", { pid: helper.pid });
}

/** Reads commands from the first moment, and returns the function that starts answering them. */
function listen({ answerProbe = 1 }) {
  let backlog = [];
  let probes = 0;
  const handle = (command) => {
    // Probes before the chosen one are dropped: with `answerProbe` 3 the first two get no answer,
    // the third and later ones do.
    if (command.id !== PROBE_ID) dispatch(command);
    else if (++probes >= answerProbe) runCommand(command);
  };
  onCommand((command) => (backlog ? backlog.push(command) : handle(command)));
  return () => {
    const waiting = backlog;
    // Cleared before the replay, so that `onCommand` stops queueing into a list nobody will read
    // again.
    backlog = undefined;
    waiting.forEach(handle);
  };
}

/** `--mode rpc`. */
export async function serve() {
  const { start = {} } = script();
  endWhenTold(start);
  const beginAnswering = listen(start);
  if (start.stderr) process.stderr.write(start.stderr);
  if (start.helper) startHelper();
  await waitAsScripted(start);
  // With `crash` 2 the first two starts exit and the third goes on. The count is kept in a file,
  // so it spans processes.
  if (start.crash && countCrashingStart() <= start.crash) await exit(1);
  // Input is still read, but the commands stay in the backlog.
  if (start.never) return;
  if (start.unknownModel && start.unknownModel === options.model) {
    process.stderr.write(`Model ${options.provider}/${options.model} not found\n`);
    await exit(1);
  }
  if (start.unknownProvider && start.unknownProvider === options.provider) {
    process.stderr.write(`Unknown provider "${options.provider}"\n`);
    await exit(1);
  }

  await loadExtensions(options.extensions, start);
  loadWorkflowsExtension();
  openSession();
  if (isQuon) {
    send({
      type: "ready",
      maxFrameBytes: MAX_FRAME_BYTES,
      maxReassembledFrameBytes: MAX_REASSEMBLED_FRAME_BYTES,
      supportedProtocolVersions: [1, 2],
    });
  }
  beginAnswering();
}
