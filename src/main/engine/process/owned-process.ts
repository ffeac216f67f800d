import type { ChildProcess } from "node:child_process";
import { HAS_PROCESS_GROUPS, sendSignal, startReaper } from "@main/util/reaper";
import { descendantPids, listProcesses, listProcessesSync } from "./process-tree";

export interface ProcessExit {
  code: number | null;
  signal: NodeJS.Signals | null;
}

export interface OwnedProcess {
  /** Asks the child and all it started to end, and forces them a little later. Returns at once. */
  terminate(): void;
}

/** For each child not yet told to end: what tells it, given the listing of all processes. */
const owned = new Set<(listing: string) => void>();

// First of the exit listeners: a signal from another one would orphan descendants before they are listed.
process.prependOnceListener("exit", () => {
  const listing = owned.size > 0 && HAS_PROCESS_GROUPS ? listProcessesSync() : "";
  for (const end of owned) end(listing);
});

function ownSingleProcess(child: ChildProcess): OwnedProcess {
  const end = () => {
    owned.delete(end);
    child.stdin?.end();
    child.kill();
  };
  owned.add(end);
  child.once("exit", () => owned.delete(end));
  return { terminate: end };
}

function ownProcessGroup(child: ChildProcess, pid: number): OwnedProcess {
  const { stdin, stdout, stderr } = child;
  const reaper = startReaper([stdin, stdout, stderr].filter((pipe) => pipe !== null));
  reaper.watch([-pid]);
  // Sharing a pipe pauses it.
  stdout?.resume();
  stderr?.resume();
  let hasExited = false;
  let descendants: number[] = [];

  // Subagents lead groups of their own, and the links to them vanish with their parent: so the
  // listing is taken before the input closes and before any signal.
  function end(listing: string) {
    if (!owned.delete(end)) return;
    if (!hasExited) descendants = descendantPids(pid, listing);
    child.stdin?.end();
    if (!sendSignal(-pid, "SIGTERM")) child.kill("SIGTERM");
    for (const descendant of descendants) sendSignal(descendant, "SIGTERM");
    reaper.countDown([-pid, ...descendants]);
  }

  owned.add(end);
  child.once("exit", () => {
    hasExited = true;
    // With nobody left, a later signal could only hit a stranger that got one of the ids.
    if ([-pid, ...descendants].some((id) => sendSignal(id, 0))) return;
    owned.delete(end);
    reaper.dismiss();
  });

  return {
    terminate() {
      if (owned.has(end)) void listProcesses().then(end);
    },
  };
}

/**
 * Makes sure that a child and all it starts end with the application, however that ends.
 * Where there are process groups, the child must lead one. Its output must be listened to in this same turn.
 */
export function ownProcess(child: ChildProcess): OwnedProcess {
  if (child.pid === undefined) return { terminate() {} };
  return HAS_PROCESS_GROUPS ? ownProcessGroup(child, child.pid) : ownSingleProcess(child);
}
