import { setTimeout } from "node:timers/promises";
import { realpathDeepest } from "./realpath-deepest";

/** A folder on a network that is gone may never answer. */
const MAX_WAIT_MS = 2_000;

/** One for each folder, since each that never ends keeps a thread. */
const lookups = new Map<string, Promise<string>>();

/** A folder without links on its way, also one that is missing; the path itself where it doesn't answer. */
export function realFolder(path: string): Promise<string> {
  const underWay = lookups.get(path);
  if (underWay) return underWay;
  const lookup = realpathDeepest(path).catch(() => path);
  const answer = Promise.race([lookup, setTimeout(MAX_WAIT_MS, path, { ref: false })]);
  lookups.set(path, answer);
  void lookup.then(() => lookups.delete(path));
  return answer;
}
