import { spawn } from "node:child_process";
import type { Socket } from "node:net";
import type { Stream } from "node:stream";

/** From the polite signal until the process is gone. */
export const FORCE_KILL_TIMEOUT_MS = 3000;
/** The part of that time that listing the processes and killing them may take. */
const KILL_MARGIN_MS = 250;

/** Windows has neither process groups nor a polite signal, and so no reaper. */
export const HAS_PROCESS_GROUPS = process.platform !== "win32";

// Each line of input names the targets anew and says whether the host has asked them to end. The work begins
// when the input ends, which it also does when the host dies. Orphans are recognised by their session.
const SCRIPT = `
relatives() {
  ps -eo pid=,ppid=,sess= | awk -v roots="$targets" '
    function walk(root, pid) {
      for (pid in parent) if ((parent[pid] == root || session[pid] == root) && !seen[pid]++) { print pid; walk(pid) }
    }
    { parent[$1] = $2; session[$1] = $3 }
    END { gsub("-", "", roots); for (n = split(roots, list); n; n--) walk(list[n]) }'
}
while read -r word ids; do state=$word targets=$ids; done
[ -n "$targets" ] || exit 0
sleep "$1" 3<&- 4<&- 5<&- &
targets="$targets $(relatives)"
exec 3<&- 4<&- 5<&-
[ "$state" = asked ] || kill -s TERM -- $targets
wait
kill -s KILL -- $targets $(relatives)
`;

/** A target is a process id, or a negative one for a group; whatever it started is ended with it. */
export interface Reaper {
  /** The targets to end should the host end first. */
  watch(targets: number[]): void;
  /** The host has asked these to end; they are forced when their time is up. */
  countDown(targets: number[]): void;
  dismiss(): void;
}

/**
 * A small detached shell that stands by to force-kill processes. A timer of the host would die with the host;
 * this one also acts after a quit, and by itself after a crash.
 *
 * It keeps a child's `pipes` open until it has listed the child's descendants: a child that noticed the crash
 * first would exit, and nothing would link them to it any more.
 */
export function startReaper(pipes: Stream[] = []): Reaper {
  if (!HAS_PROCESS_GROUPS) return { watch() {}, countDown() {}, dismiss() {} };
  const graceSeconds = (FORCE_KILL_TIMEOUT_MS - KILL_MARGIN_MS) / 1000;
  const shell = spawn("/bin/sh", ["-c", SCRIPT, "oru-reaper", String(graceSeconds)], {
    cwd: "/",
    detached: true,
    stdio: ["pipe", "ignore", "ignore", ...pipes],
  });
  const input = shell.stdin as Socket | null;
  shell.on("error", (error) => console.error("[Oru] Could not start the reaper:", error.message));
  input?.on("error", () => {});
  input?.unref();
  shell.unref();
  return {
    watch: (targets) => input?.write(`watched ${targets.join(" ")}\n`),
    countDown: (targets) => input?.end(`asked ${targets.join(" ")}\n`),
    dismiss() {
      const isAlive = shell.exitCode === null && shell.signalCode === null;
      if (shell.pid && isAlive) sendSignal(-shell.pid, "SIGKILL");
    },
  };
}

/** A negative id names a process group. False when nothing received the signal. */
export function sendSignal(pid: number, signal: NodeJS.Signals | 0): boolean {
  try {
    return process.kill(pid, signal);
  } catch {
    return false;
  }
}
