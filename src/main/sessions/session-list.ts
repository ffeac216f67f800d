import { resolve } from "node:path";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import { pathGroupKey } from "@shared/files/path-compare";
import { sessionIdFromPath } from "@shared/sessions/session-id";
import type { SessionListEntry } from "@shared/sessions/types";
import { workspaceNameFromFolderPath } from "@shared/workspaces/folder-name";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import {
  newestFirst,
  projectSessionFiles,
  type SessionFile,
  subdirectories,
} from "./files/session-directories";
import { isAgentSessionName } from "./files/session-name";
import { MAX_SESSION_LIST, METADATA_CACHE_MAX, SESSION_NAME_READ_CONCURRENCY } from "./limits";
import { engineForSessionPath, getSessionRoots } from "./oru-paths";
import { readSessionMetadataCached } from "./session-metadata";
import { desanitizeSessionDir, isSessionArtifactDir, sanitizePath, sessionDirName } from "./session-paths";

type Project = Pick<WorkspaceRecord, "path" | "name">;
type Workspace = Project & Pick<WorkspaceRecord, "earlierFolders">;

interface KnownProjects {
  byDirName: Map<string, Project>;
  byFolder: Map<string, Project>;
}

interface StoredSession extends SessionFile {
  engine: AgentEngineKind;
  dirName: string;
}

async function collectSessionFiles(root: string): Promise<StoredSession[]> {
  const engine = engineForSessionPath(root) ?? "oru";
  const projects = (await subdirectories(root)).map(async (directory) => {
    const dirName = sessionDirName(directory, root);
    const files = isSessionArtifactDir(dirName) ? [] : await projectSessionFiles(directory);
    return files.map(({ path, modifiedAt }) => ({ path, modifiedAt, engine, dirName }));
  });
  return (await Promise.all(projects)).flat();
}

/** A directory's name is a lossy encoding, so a workspace or the session's header is asked first. */
function projectOf(
  dirName: string,
  cwd: string | null | undefined,
  { byDirName, byFolder }: KnownProjects,
): Project {
  const workspace =
    byDirName.get(pathGroupKey(dirName)) ?? byDirName.get(pathGroupKey(sanitizePath(dirName)));
  if (workspace) return workspace;
  const path = cwd ? resolve(cwd) : desanitizeSessionDir(dirName);
  return byFolder.get(pathGroupKey(path)) ?? { path, name: workspaceNameFromFolderPath(path) };
}

async function toRow(session: StoredSession, projects: KnownProjects): Promise<SessionListEntry> {
  const { path, modifiedAt, engine, dirName } = session;
  const { header, name, preview, contentState } = await readSessionMetadataCached(path, modifiedAt);
  const project = projectOf(dirName, header?.cwd, projects);
  return {
    path,
    name,
    preview,
    sessionId: sessionIdFromPath(path),
    engine,
    lastModified: modifiedAt,
    messageCount: 0,
    projectPath: project.path,
    projectName: project.name,
    contentState,
    ...(header && { oruSessionId: header.id }),
  };
}

/** The newest that are the user's own. */
async function newestRows(files: StoredSession[], projects: KnownProjects) {
  const rows: SessionListEntry[] = [];
  // Of more files than the cache keeps, every refresh would read each anew.
  const searched = files.slice(0, METADATA_CACHE_MAX);
  while (searched.length > 0 && rows.length < MAX_SESSION_LIST) {
    const batch = searched.splice(0, SESSION_NAME_READ_CONCURRENCY);
    const read = await Promise.all(batch.map((file) => toRow(file, projects)));
    rows.push(...read.filter(({ name }) => !isAgentSessionName(name)));
  }
  return rows.slice(0, MAX_SESSION_LIST);
}

/** The newest sessions of both engines, without the header-only ones. */
export async function listSessions(workspaces: readonly Workspace[]): Promise<SessionListEntry[]> {
  const earlier = workspaces.flatMap((workspace) =>
    (workspace.earlierFolders ?? []).map((folder) => [pathGroupKey(folder), workspace] as const),
  );
  const projects = {
    byDirName: new Map(
      workspaces.map((workspace) => [pathGroupKey(sanitizePath(workspace.path)), workspace]),
    ),
    byFolder: new Map([
      ...earlier,
      ...workspaces.map((workspace) => [pathGroupKey(workspace.path), workspace] as const),
    ]),
  };
  const stores = await Promise.all(getSessionRoots().map(collectSessionFiles));
  const rows = await newestRows(stores.flat().sort(newestFirst), projects);
  return rows.filter(({ contentState }) => contentState !== "empty");
}
