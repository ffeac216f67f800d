/*
 * Lists the newest sessions across the stores of both engines. Files are collected with their
 * times alone and sorted, and only then is metadata read, batch by batch from the newest, until
 * enough rows are found. Agents' sessions are dropped during that search, header-only ones after
 * it.
 */
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import { sessionIdFromPath } from "@shared/sessions/session-id";
import type { SessionListEntry } from "@shared/sessions/types";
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
import { isSessionArtifactDir, sessionDirName } from "./session-paths";
import { type FindProject, projectFinder, type SessionWorkspace } from "./session-projects";

/**
 * Keeps the engine and directory name with each file, as the stores are merged before `toRow`
 * needs them.
 */
interface StoredSession extends SessionFile {
  engine: AgentEngineKind;
  dirName: string;
}

async function collectSessionFiles(root: string): Promise<StoredSession[]> {
  // A folder that both engines share counts as Oru's.
  const engine = engineForSessionPath(root) ?? "oru";
  const projects = (await subdirectories(root)).map(async (directory) => {
    const dirName = sessionDirName(directory, root);
    // Artifact directories are passed over without being read.
    const files = isSessionArtifactDir(dirName) ? [] : await projectSessionFiles(directory);
    return files.map(({ path, modifiedAt }) => ({ path, modifiedAt, engine, dirName }));
  });
  return (await Promise.all(projects)).flat();
}

async function toRow(session: StoredSession, findProject: FindProject): Promise<SessionListEntry> {
  const { path, modifiedAt, engine, dirName } = session;
  const { header, name, preview, contentState } = await readSessionMetadataCached(path, modifiedAt);
  // Without a header, the directory name is all there is to tell the project by.
  const project = findProject(dirName, header?.cwd);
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
async function newestRows(files: StoredSession[], findProject: FindProject) {
  const rows: SessionListEntry[] = [];
  // Of more files than the cache keeps, every refresh would read each anew.
  const searched = files.slice(0, METADATA_CACHE_MAX);
  // Agents' sessions don't count towards the limit, so the search goes on past them. If all are
  // the user's own, five batches of 24 give 120 rows, cut to 100 below.
  while (searched.length > 0 && rows.length < MAX_SESSION_LIST) {
    const batch = searched.splice(0, SESSION_NAME_READ_CONCURRENCY);
    const read = await Promise.all(batch.map((file) => toRow(file, findProject)));
    rows.push(...read.filter(({ name }) => !isAgentSessionName(name)));
  }
  return rows.slice(0, MAX_SESSION_LIST);
}

/** The newest sessions of both engines, without the header-only ones. */
export async function listSessions(workspaces: readonly SessionWorkspace[]): Promise<SessionListEntry[]> {
  const findProject = await projectFinder(workspaces);
  const stores = await Promise.all(getSessionRoots().map(collectSessionFiles));
  // The stores must be merged and sorted first, because `newestRows` takes files from the front
  // and never compares times.
  const rows = await newestRows(stores.flat().sort(newestFirst), findProject);
  // This comes after the cap, so 100 rows of which 3 are header-only give a list of 97.
  return rows.filter(({ contentState }) => contentState !== "empty");
}
