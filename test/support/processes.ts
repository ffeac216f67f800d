import { execFileSync, spawnSync } from "node:child_process";

const ps = (pid: number, column: string) =>
  spawnSync("ps", ["-ww", "-o", `${column}=`, "-p", String(pid)], { encoding: "utf8" }).stdout.trim();

export const commandLineOf = (pid: number) => ps(pid, "args");

/** A process that has ended and only waits to be collected does not count. */
export const isRunning = (pid: number) => /^[^Z]/.test(ps(pid, "stat"));

/** Children first, then theirs. */
export function descendantsOf(ancestor: number): number[] {
  const lines = execFileSync("ps", ["-A", "-o", "pid=,ppid="], { encoding: "utf8" }).trim().split("\n");
  const pairs = lines.map((line) => line.trim().split(/\s+/).map(Number));
  const found = [ancestor];
  for (const parent of found) found.push(...pairs.filter(([, ppid]) => ppid === parent).map(([pid]) => pid!));
  return found.slice(1);
}

/** The command lines that hold a text, of orphans too. */
export function processesNaming(text: string): string[] {
  const lines = execFileSync("ps", ["-A", "-ww", "-o", "args="], { encoding: "utf8", maxBuffer: 1 << 26 });
  return lines.split("\n").filter((line) => line.includes(text));
}
