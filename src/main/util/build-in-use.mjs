// Plain JavaScript: the scripts that remove old builds import this too.
import { readdirSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";

const MARK = "used-by-";

/**
 * Keeps a build from being removed as long as this process runs.
 *
 * @param {string} folder
 */
export function useBuild(folder) {
  const mark = join(folder, `${MARK}${process.pid}`);
  try {
    writeFileSync(mark, "");
  } catch {
    // An installed copy may be read-only; then nobody builds there either.
    return;
  }
  process.once("exit", () => rmSync(mark, { force: true }));
}

/** @param {number} pid */
function isRunning(pid) {
  try {
    return process.kill(pid, 0);
  } catch (error) {
    // Another user's process may not be signalled, but is there.
    return /** @type {NodeJS.ErrnoException} */ (error).code === "EPERM";
  }
}

/** @param {string} folder */
export function isBuildInUse(folder) {
  const marks = readdirSync(folder).filter((name) => name.startsWith(MARK));
  return marks.some((name) => isRunning(Number(name.slice(MARK.length))));
}
