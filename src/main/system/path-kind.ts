import { stat } from "node:fs/promises";
import type { PathKind } from "@shared/system/channels";

/** Follows links. What can't be examined does not exist. */
export async function readPathKind(path: string): Promise<PathKind> {
  const stats = path.trim() ? await stat(path).catch(() => null) : null;
  return { exists: stats !== null, isDirectory: stats?.isDirectory() ?? false };
}
