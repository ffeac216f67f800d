export const SESSION_FILE_EXTENSION = ".jsonl";

/** The key of a session's tags, archive mark and statistics. It is not the id the engine reports. */
export function sessionIdFromPath(path: string): string {
  const name = path.slice(Math.max(path.lastIndexOf("/"), path.lastIndexOf("\\")) + 1);
  return name.endsWith(SESSION_FILE_EXTENSION) ? name.slice(0, -SESSION_FILE_EXTENSION.length) : name;
}
