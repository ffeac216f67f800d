import type { ChildProcess } from "node:child_process";
import { HAS_PROCESS_GROUPS, sendSignal, watchProcess } from "@main/util/reaper";

export interface ProcessExit {
  code: number | null;
  signal: NodeJS.Signals | null;
}

export interface OwnedProcess {
  /** Asks the child and all it started to end, and forces them a little later. Returns at once. */
  terminate(): void;
}

/** For an engine: nothing it starts is to outlive it. Where there are process groups, it must lead one. */
export function ownProcess(child: ChildProcess): OwnedProcess {
  const { pid } = child;
  if (pid === undefined) return { terminate() {} };
  const watched = watchProcess(pid, { leadsGroup: true });
  // At the end of its input an engine exits, so that too waits until its descendants are listed.
  const terminate = () => void watched.end({ beforeSignal: () => child.stdin?.end() });
  child.once("exit", () => (HAS_PROCESS_GROUPS && sendSignal(-pid, 0) ? terminate() : watched.release()));
  return { terminate };
}
