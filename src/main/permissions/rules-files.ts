import { readFile, stat } from "node:fs/promises";
import { writeFileAtomic } from "@main/storage/atomic-write";
import {
  assertPlainFile,
  type PermissionRule,
  type PermissionRulesFile,
  parsePermissionRules,
} from "@shared/permissions/permission-rules";

/** Rules hold no secret, and those of a project are often shared with its team. */
const SHARED_FILE_MODE = 0o644;

export async function readRulesFile(path: string): Promise<PermissionRule[]> {
  assertPlainFile(await stat(path));
  return parsePermissionRules(await readFile(path, "utf8"));
}

export function writeRulesFile(path: string, file: PermissionRulesFile): Promise<void> {
  return writeFileAtomic(path, `${JSON.stringify(file, null, 2)}\n`, { mode: SHARED_FILE_MODE });
}
