import { execFile } from "node:child_process";

const PROCESS_TREE_TIMEOUT_MS = 2000;
const PS_ARGS = ["-eo", "pid=,ppid="];
const PS_OPTIONS = { encoding: "utf8", timeout: PROCESS_TREE_TIMEOUT_MS } as const;

/** Children before grandchildren, from a listing of "pid ppid" lines. */
export function descendantPids(root: number, listing: string): number[] {
  const children = new Map<number, number[]>();
  for (const [, pid, parent] of listing.matchAll(/^\s*(\d+)[ \t]+(\d+)\s*$/gm)) {
    children.set(Number(parent), [...(children.get(Number(parent)) ?? []), Number(pid)]);
  }
  // A set visits what is added while it is walked.
  const tree = new Set([root]);
  for (const pid of tree) for (const child of children.get(pid) ?? []) tree.add(child);
  return [...tree].slice(1);
}

/** Empty when the listing fails. */
export function listProcesses(): Promise<string> {
  return new Promise<string>((resolve) => {
    execFile("ps", PS_ARGS, PS_OPTIONS, (error, stdout) => resolve(error ? "" : stdout));
  }).catch(() => "");
}
