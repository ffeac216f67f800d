import { spawnSync } from "node:child_process";

/** An orphan that has ended stays listed until somebody collects it, which a container's first process may never do. */
export function isRunning(pid: number): boolean {
  const state = spawnSync("ps", ["-o", "stat=", "-p", String(pid)], { encoding: "utf8" }).stdout.trim();
  return state !== "" && !state.startsWith("Z");
}
