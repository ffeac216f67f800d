import { homedir, tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { realFolder } from "@main/util/real-folder";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import { pathGroupKey } from "@shared/files/path-compare";
import { newestFirst, projectSessionFiles, type SessionFile } from "./files/session-directories";
import { isAgentSessionName } from "./files/session-name";
import { getQuonSessionsRoot, getSessionsRoot } from "./oru-paths";
import { readSessionMetadataCached } from "./session-metadata";
import { quonSessionDirName, sanitizePath } from "./session-paths";
import { folderKeys } from "./session-projects";

/** Where an engine keeps a project's sessions. Quon may still hold a directory named the way Oru does. */
export async function engineProjectSessionDirs(
  engine: AgentEngineKind,
  projectPath: string,
): Promise<string[]> {
  const [project, home, temp] = await Promise.all([
    realFolder(projectPath),
    realFolder(homedir()),
    realFolder(tmpdir()),
  ]);
  const [root, name] =
    engine === "quon"
      ? [getQuonSessionsRoot(), quonSessionDirName(project, home, temp)]
      : [getSessionsRoot(), sanitizePath(project)];
  return [...new Set([name, sanitizePath(projectPath)])].map((dirName) => join(root, dirName));
}

/** All that an engine has in the directories of these folders, newest first. */
export async function projectSessions(
  engine: AgentEngineKind,
  folders: readonly string[],
): Promise<SessionFile[]> {
  const directories = await Promise.all(folders.map((folder) => engineProjectSessionDirs(engine, folder)));
  return (await Promise.all(directories.flat().map(projectSessionFiles))).flat().sort(newestFirst);
}

/** Tells the sessions of these folders from those of others: shop/api and shop-api share a directory. */
export async function isSessionOf(folders: readonly string[]): Promise<(cwd?: string | null) => boolean> {
  const keys = new Set((await Promise.all(folders.map(folderKeys))).flat());
  return (cwd) => !cwd || keys.has(pathGroupKey(resolve(cwd)));
}

/** The newest of the user's own sessions that isn't header-only, of those that `isFree` lets pass. */
export async function findLatestProjectSession(
  engine: AgentEngineKind,
  folders: readonly string[],
  isFree: (path: string) => boolean = () => true,
): Promise<string | null> {
  const isOwn = await isSessionOf(folders);
  for (const { path, modifiedAt } of await projectSessions(engine, folders)) {
    if (!isFree(path)) continue;
    const { header, name, contentState } = await readSessionMetadataCached(path, modifiedAt);
    if (contentState !== "empty" && !isAgentSessionName(name) && isOwn(header?.cwd)) return path;
  }
  return null;
}
