import { readlink, realpath } from "node:fs/promises";
import { basename, dirname, isAbsolute, join, sep } from "node:path";
import { errorCode } from "@shared/util/errors";

/** The real place that an operation on an absolute path would reach, also when nothing is there yet. */
export async function realpathDeepest(path: string): Promise<string> {
  try {
    return await realpath(path);
  } catch (error) {
    if (errorCode(error) !== "ENOENT") throw error;
  }
  const folder = dirname(path);
  if (folder === path) return path;
  const target = await readlink(path).catch(() => null);
  if (target === null) return join(await realpathDeepest(folder), basename(path));
  // Not normalised: a ".." after a link climbs from where that link leads.
  return realpathDeepest(isAbsolute(target) ? target : folder + sep + target);
}
