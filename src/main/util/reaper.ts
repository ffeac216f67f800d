// The one list of the host's children that must not outlive it, and one small detached shell that stands by to end
// them. A timer of the host would die with the host; the shell also acts after a quit, and by itself after a crash.
import { spawn } from "node:child_process";
import type { Socket } from "node:net";
import { descendantPids, listProcesses } from "./process-tree";

/** From the polite signal until the process is gone. */
export const FORCE_KILL_TIMEOUT_MS = 3000;
/** The part of that time that listing the processes and killing them may take. */
const KILL_MARGIN_MS = 250;
/** So often in that time the ids of those that have ended are struck out, before a stranger can get one. */
const ROLL_CALLS = 5;

/** Windows has neither process groups nor a polite signal, and so no reaper. */
export const HAS_PROCESS_GROUPS = process.platform !== "win32";

// "watch" names anew all that is to end when the input ends, which it also does when the host dies. They are frozen
// first: a child that noticed the crash would exit, and nothing would link its descendants to it any more.
// "force" names those that the host has asked to end. Orphans are recognised by their session.
const SCRIPT = `
relatives() {
  ps -eo pid=,ppid=,sess= | awk -v roots="$targets" '
    function walk(root, pid) {
      for (pid in parent) if ((parent[pid] == root || session[pid] == root) && !seen[pid]++) { print pid; walk(pid) }
    }
    { parent[$1] = $2; session[$1] = $3 }
    END { gsub("-", "", roots); for (n = split(roots, list); n; n--) walk(list[n]) }'
}
force() {
  for call in ${"x ".repeat(ROLL_CALLS)}; do
    sleep ${(FORCE_KILL_TIMEOUT_MS - KILL_MARGIN_MS) / ROLL_CALLS / 1000} &
    [ -n "$listed" ] || targets="$targets $(relatives)" listed=yes
    wait $!
    alive=
    for id in $targets; do kill -s 0 -- "$id" && alive="$alive $id"; done
    targets=$alive
    [ -n "$targets" ] || return
  done
  kill -s KILL -- $targets $(relatives)
}
while read -r word targets; do
  if [ "$word" = watch ]; then watched=$targets; else force & fi
done
[ -n "$watched" ] || exit 0
kill -s STOP -- $watched
targets=$watched
targets="$targets $(relatives)" listed=yes
kill -s TERM -- $targets
kill -s CONT -- $watched
force
`;

const watched = new Set<number>();
let reaperInput: Socket | null = null;

function startReaper(): Socket | null {
  const shell = spawn("/bin/sh", ["-c", SCRIPT, "oru-reaper"], {
    cwd: "/",
    detached: true,
    stdio: ["pipe", "ignore", "ignore"],
  });
  const input = shell.stdin as Socket | null;
  shell.on("error", (error) => console.error("[Oru] Could not start the reaper:", error.message));
  input?.on("error", () => {});
  input?.unref();
  shell.unref();
  return input;
}

function tellReaper(toForce: number[] = []): void {
  if (!HAS_PROCESS_GROUPS) return;
  if (!reaperInput?.writable) reaperInput = startReaper();
  const force = toForce.length > 0 ? `force ${toForce.join(" ")}\n` : "";
  reaperInput?.write(`${force}watch ${[...watched].join(" ")}\n`);
}

export interface WatchedProcess {
  /** Signals it and all it started, and forces them a little later. Never rejects. */
  end(options?: { signal?: NodeJS.Signals; beforeSignal?(): void }): Promise<void>;
  /** It has ended by itself. What it left running on purpose is not ours, and its id will be somebody else's. */
  release(): void;
}

/** Makes sure that a child and all it starts end with the application, however that ends. */
export function watchProcess(pid: number, { leadsGroup }: { leadsGroup: boolean }): WatchedProcess {
  const target = leadsGroup && HAS_PROCESS_GROUPS ? -pid : pid;
  let isSettled = false;
  watched.add(target);
  tellReaper();
  return {
    async end({ signal = "SIGTERM", beforeSignal } = {}) {
      if (isSettled) return;
      isSettled = true;
      // Subagents lead groups of their own, and the links to them vanish with their parent: so they are listed first.
      const targets = [target, ...(HAS_PROCESS_GROUPS ? descendantPids(pid, await listProcesses()) : [])];
      beforeSignal?.();
      for (const id of targets) sendSignal(id, signal);
      watched.delete(target);
      tellReaper(targets);
    },
    release() {
      if (!isSettled && watched.delete(target)) tellReaper();
      isSettled = true;
    },
  };
}

/** For the last pass of a quit: ends whatever still runs, and returns at once. */
export function endWatchedProcesses(): void {
  if (HAS_PROCESS_GROUPS) reaperInput?.end();
  else for (const pid of watched) sendSignal(pid, "SIGTERM");
  watched.clear();
}

process.once("exit", endWatchedProcesses);

/** A negative id names a process group. False when nothing received the signal. */
export function sendSignal(pid: number, signal: NodeJS.Signals | 0): boolean {
  try {
    return process.kill(pid, signal);
  } catch {
    return false;
  }
}
