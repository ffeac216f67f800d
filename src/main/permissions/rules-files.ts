import { readFile, stat } from "node:fs/promises";
import { dirname } from "node:path";
import { type WriteOptions, writeFileAtomic } from "@main/storage/atomic-write";
import { getGlobalPermissionRulesPath, workspaceRulesPath } from "@main/trust/rules-paths";
import { realpathDeepest } from "@main/util/realpath-deepest";
import { pathsEqual } from "@shared/files/path-compare";
import { isPathWithin } from "@shared/files/path-within";
import { t } from "@shared/i18n/translate";
import {
  assertPlainFile,
  type PermissionRule,
  type PermissionRulesFile,
  parsePermissionRules,
  WORKSPACE_CONFIG_DIR,
} from "@shared/permissions/permission-rules";

/** Rules hold no secret, and those of a project are often shared with its team. */
const SHARED_FILE_MODE = 0o644;

export async function readRulesFile(path: string): Promise<PermissionRule[]> {
  assertPlainFile(await stat(path));
  return parsePermissionRules(await readFile(path, "utf8"));
}

export function writeRulesFile(
  path: string,
  file: PermissionRulesFile,
  options?: WriteOptions,
): Promise<void> {
  return writeFileAtomic(path, `${JSON.stringify(file, null, 2)}\n`, { mode: SHARED_FILE_MODE, ...options });
}

function areRules(text: string): boolean {
  try {
    parsePermissionRules(text);
    return true;
  } catch {
    return false;
  }
}

/** In place of the rules that have held so far. */
export function replaceRulesFile(path: string, file: PermissionRulesFile): Promise<void> {
  const isUsersOwn = path === getGlobalPermissionRulesPath();
  return writeRulesFile(path, file, { isUsersOwn, isSound: areRules });
}

/** Where a workspace's rules may be written or removed. A repository can link their folder to the user's other rules. */
export async function ownRulesPath(folder: string): Promise<string> {
  const path = workspaceRulesPath(folder);
  const [root, target, dataFolder] = await Promise.all([
    realpathDeepest(folder),
    realpathDeepest(dirname(path)),
    realpathDeepest(dirname(getGlobalPermissionRulesPath())),
  ]);
  if (isPathWithin(root, target) && !pathsEqual(target, dataFolder)) return path;
  throw new Error(t("errors.permissionRules.linkedElsewhere", { folder: WORKSPACE_CONFIG_DIR, target }));
}
