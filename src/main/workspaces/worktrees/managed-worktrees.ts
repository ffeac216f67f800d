import { realpath } from "node:fs/promises";
import { getGuiDataPath } from "@main/storage/app-data-paths";
import { isPathWithin } from "@shared/files/path-within";

const MANAGED_WORKTREES_DIR = "worktrees";

/** Holds every worktree the application makes, and is the only place one may be reused from. */
export const managedWorktreesDir = () => getGuiDataPath(MANAGED_WORKTREES_DIR);

/** Judged by the physical place, so a link can't pass the user's own clone off as ours. False when missing. */
export async function isManagedWorktreePath(path: string): Promise<boolean> {
  try {
    return isPathWithin(await realpath(managedWorktreesDir()), await realpath(path));
  } catch {
    return false;
  }
}
