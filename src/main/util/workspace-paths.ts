import { realpath } from "node:fs/promises";
import { isAbsolute, relative, resolve, sep } from "node:path";
import { t } from "@shared/i18n/translate";
import { realpathDeepest } from "./realpath-deepest";

const PARENT_ESCAPE = "..";
const WORKSPACE_ESCAPE_KEYS = {
  read: "errors.fileService.refusedRead",
  write: "errors.fileService.refusedWrite",
} as const;

/** By name only. The root itself counts, and so does an entry such as "..notes". */
export function isAtOrBelow(root: string, path: string): boolean {
  const way = relative(root, path);
  return !isAbsolute(way) && way.split(sep, 1)[0] !== PARENT_ESCAPE;
}

/** By name only. The workspace folder itself is not inside. */
export function isPathInsideWorkspace(workspacePath: string, filePath: string): boolean {
  const path = resolve(workspacePath, filePath);
  return relative(workspacePath, path) !== "" && isAtOrBelow(workspacePath, path);
}

/** The absolute form of a path that lies in the workspace both by its name and with every link resolved. */
export async function resolveInsideWorkspace(
  workspacePath: string,
  filePath: string,
  action: keyof typeof WORKSPACE_ESCAPE_KEYS,
): Promise<string> {
  const path = resolve(workspacePath, filePath);
  const isInside =
    isPathInsideWorkspace(workspacePath, path) &&
    isPathInsideWorkspace(await realpath(workspacePath), await realpathDeepest(path));
  if (!isInside) throw new Error(t(WORKSPACE_ESCAPE_KEYS[action]));
  return path;
}
