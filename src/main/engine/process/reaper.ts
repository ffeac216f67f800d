import { spawn } from "node:child_process";
import { FORCE_KILL_TIMEOUT_MS } from "../limits";
import { sendSignal } from "./process-tree";

// $1 leads the process group, $2 is the seconds of grace. The input ends without a line only when the host
// was killed; then the script does the host's part too, and finds the descendants that are still linked.
const SCRIPT = `
if ! read -r others; then
  others=$(ps -eo pid=,ppid= | awk -v root="$1" '
    function walk(pid, child) { for (child in parent) if (parent[child] == pid) { print child; walk(child) } }
    { parent[$1] = $2 }
    END { walk(root) }')
  kill -s TERM -- "-$1" $others
fi
sleep "$2"
kill -s KILL -- "-$1" $others
`;

export interface Reaper {
  /** Starts the grace period, after which the group and these other processes are killed. */
  countDown(otherPids: number[]): void;
  dismiss(): void;
}

/**
 * A small detached shell that stands by to force-kill a process group. A timer of the host would die with
 * the host; this one also acts after a quit, and by itself after a crash.
 */
export function startReaper(groupId: number): Reaper {
  const args = ["-c", SCRIPT, "oru-reaper", String(groupId), String(FORCE_KILL_TIMEOUT_MS / 1000)];
  const shell = spawn("/bin/sh", args, { cwd: "/", detached: true, stdio: ["pipe", "ignore", "ignore"] });
  shell.on("error", (error) => console.error("[Oru] Could not start the reaper:", error.message));
  shell.stdin?.on("error", () => {});
  shell.unref();
  return {
    countDown: (otherPids) => shell.stdin?.end(`${otherPids.join(" ")}\n`),
    dismiss() {
      const isAlive = shell.exitCode === null && shell.signalCode === null;
      if (shell.pid && isAlive) sendSignal(-shell.pid, "SIGKILL");
    },
  };
}
