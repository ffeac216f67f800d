import { readFile, stat } from "node:fs/promises";
import { parseJson } from "@shared/util/json";
import { writeFileAtomic } from "./atomic-write";

/** The parsed file, or undefined when it is missing, unreadable or not JSON. */
export async function readJsonFile(path: string): Promise<unknown> {
  try {
    // A cloned project can link its settings to a device or a pipe, whose reading never ends.
    return (await stat(path)).isFile() ? parseJson(await readFile(path, "utf8")) : undefined;
  } catch {
    return undefined;
  }
}

/** For the application's files in the user's own folders. A file of another kind is set aside, not replaced. */
export function writeJsonFile(
  path: string,
  value: unknown,
  isSound = (stored: unknown) =>
    typeof stored === typeof value && Array.isArray(stored) === Array.isArray(value),
): Promise<void> {
  return writeFileAtomic(path, JSON.stringify(value, null, 2), {
    isUsersOwn: true,
    isSound: (text) => isSound(parseJson(text)),
  });
}
