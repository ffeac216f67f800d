import { realpath } from "node:fs/promises";
import { homedir, tmpdir } from "node:os";
import { join, resolve } from "node:path";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import { newestFirst, projectSessionFiles } from "./files/session-directories";
import { isAgentSessionName } from "./files/session-name";
import { getQuonSessionsRoot, getSessionsRoot } from "./oru-paths";
import { readSessionMetadataCached } from "./session-metadata";
import { quonSessionDirName, sanitizePath } from "./session-paths";

const physicalPath = (path: string) => realpath(path).catch(() => resolve(path));

/** Where an engine keeps a project's sessions. Quon may still hold a directory named the way Oru does. */
export async function engineProjectSessionDirs(
  engine: AgentEngineKind,
  projectPath: string,
): Promise<string[]> {
  if (engine === "oru") return [join(getSessionsRoot(), sanitizePath(projectPath))];
  const resolved = await Promise.all([
    physicalPath(projectPath),
    physicalPath(homedir()),
    physicalPath(tmpdir()),
  ]);
  const names = new Set([quonSessionDirName(...resolved), sanitizePath(projectPath)]);
  return [...names].map((name) => join(getQuonSessionsRoot(), name));
}

/** The newest of the user's own sessions that isn't header-only, of those that `isFree` lets pass. */
export async function findLatestProjectSession(
  directories: readonly string[],
  isFree: (path: string) => boolean = () => true,
): Promise<string | null> {
  const files = (await Promise.all(directories.map(projectSessionFiles))).flat();
  for (const { path, modifiedAt } of files.sort(newestFirst)) {
    if (!isFree(path)) continue;
    const { name, contentState } = await readSessionMetadataCached(path, modifiedAt);
    if (contentState !== "empty" && !isAgentSessionName(name)) return path;
  }
  return null;
}
