import { createReadStream } from "node:fs";
import { readFile, stat } from "node:fs/promises";
import { basename, resolve } from "node:path";
import { text } from "node:stream/consumers";
import { newestFirst, subdirectories, timedFiles } from "@main/sessions/files/session-directories";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import { pathGroupKey } from "@shared/files/path-compare";
import { sessionIdFromPath } from "@shared/sessions/session-id";
import { parseJson } from "@shared/util/json";
import { recordOf } from "@shared/util/loose";
import {
  MAX_DISCOVERED_PROJECTS,
  MAX_RUN_FILE_BYTES,
  MAX_RUNS_READ_PER_PROJECT,
  MAX_SESSION_DIRS_SCANNED,
  MAX_SESSION_FILES_INDEXED,
  MAX_SESSION_HEADER_BYTES,
} from "./limits";
import { stringValue } from "./values";
import {
  filesEndingIn,
  oruSessionsRoot,
  projectRunsDir,
  RUN_FILE_EXTENSION,
  sessionFilesNewestFirst,
  WORKFLOW_PROJECT_KEY_RE,
  workflowProjectKey,
  workflowProjectsDir,
} from "./workflow-paths";

export interface WorkflowDiscovery {
  /** Project key to the project's folder; null when nothing on disk tells it. */
  projects: Map<string, string | null>;
  /** Session folder name to the folder that its newest session ran in. */
  sessionDirCwds: Map<string, string>;
}

const MISSING_DIR_STAMP = "none";

/** Holding the promise lets the polls that arrive during a slow scan share it. */
const projectDiscoveryCaches = new Map<AgentEngineKind, { key: string; found: Promise<WorkflowDiscovery> }>();

const dirStamp = (folder: string) =>
  stat(folder).then(
    ({ mtimeMs, size }) => `${mtimeMs}:${size}`,
    () => MISSING_DIR_STAMP,
  );

async function discoveryCacheKey(knownPaths: string[], engine: AgentEngineKind): Promise<string | null> {
  const stamps = await Promise.all([workflowProjectsDir(engine), oruSessionsRoot(engine)].map(dirStamp));
  if (stamps[0] === MISSING_DIR_STAMP) return null;
  return [...stamps, knownPaths.map(workflowProjectKey).join(",")].join(":");
}

/** Which projects have workflow files, and where they lie. Scans again only when a folder was added or removed. */
export async function discoverWorkflowProjects(
  knownPaths: string[],
  engine: AgentEngineKind,
): Promise<WorkflowDiscovery> {
  const key = await discoveryCacheKey(knownPaths, engine);
  if (key === null) {
    projectDiscoveryCaches.delete(engine);
    return { projects: new Map(), sessionDirCwds: new Map() };
  }
  const cached = projectDiscoveryCaches.get(engine);
  if (cached?.key === key) return cached.found;
  const found = scan(knownPaths, engine);
  projectDiscoveryCaches.set(engine, { key, found });
  return found;
}

/** A session folder's name can't be decoded, so only a folder whose key is the project's own counts as its folder. */
async function scan(knownPaths: string[], engine: AgentEngineKind): Promise<WorkflowDiscovery> {
  const keys = (await subdirectories(workflowProjectsDir(engine)))
    .map((folder) => basename(folder))
    .filter((name) => WORKFLOW_PROJECT_KEY_RE.test(name))
    .slice(0, MAX_DISCOVERED_PROJECTS);
  const { sessionDirCwds, filesByUuid } = await visitSessionStore(engine);
  const folders = new Map(
    [...knownPaths, ...sessionDirCwds.values()].map((path) => [workflowProjectKey(path), resolve(path)]),
  );
  const projects: WorkflowDiscovery["projects"] = new Map();
  for (const key of keys)
    projects.set(key, folders.get(key) ?? (await folderFromRuns(key, engine, filesByUuid)));
  return { projects, sessionDirCwds };
}

async function visitSessionStore(engine: AgentEngineKind) {
  const sessionDirCwds = new Map<string, string>();
  const filesByUuid = new Map<string, string>();
  let room = MAX_SESSION_FILES_INDEXED;
  for (const folder of (await subdirectories(oruSessionsRoot(engine))).slice(0, MAX_SESSION_DIRS_SCANNED)) {
    const files = await sessionFilesNewestFirst(folder);
    const cwd = files[0] && (await readSessionHeaderCwd(files[0]));
    if (cwd) sessionDirCwds.set(pathGroupKey(basename(folder)), cwd);
    for (const file of files) {
      if (room === 0) break;
      const uuid = /^.+_([^_]+)$/.exec(sessionIdFromPath(file))?.[1];
      if (!uuid) continue;
      filesByUuid.set(uuid, file);
      room--;
    }
  }
  return { sessionDirCwds, filesByUuid };
}

/** Follows the project's newest runs to the conversations that started them. */
async function folderFromRuns(key: string, engine: AgentEngineKind, filesByUuid: Map<string, string>) {
  const runs = await timedFiles(await filesEndingIn(RUN_FILE_EXTENSION, projectRunsDir(key, engine)));
  for (const { path } of runs.sort(newestFirst).slice(0, MAX_RUNS_READ_PER_PROJECT)) {
    const sessionFile = filesByUuid.get((await sessionIdFromRunFile(path)) ?? "");
    const cwd = sessionFile && (await readSessionHeaderCwd(sessionFile));
    if (cwd && workflowProjectKey(cwd) === key) return resolve(cwd);
  }
  return null;
}

async function readSessionHeaderCwd(file: string): Promise<string | null> {
  const head = await text(createReadStream(file, { end: MAX_SESSION_HEADER_BYTES - 1 })).catch(() => "");
  const [first, second] = head.split("\n", 2).map((line) => recordOf(parseJson(line)));
  // Quon keeps the title in a line of its own before the header.
  return stringValue((first?.type === "title" ? second : first)?.cwd) ?? null;
}

/** Searched, not parsed: the file may be in the middle of a rewrite. */
async function sessionIdFromRunFile(file: string): Promise<string | null> {
  try {
    const { size } = await stat(file);
    if (size === 0 || size > MAX_RUN_FILE_BYTES) return null;
    return /"sessionId"\s*:\s*"([^"]*)"/.exec(await readFile(file, "utf8"))?.[1] ?? null;
  } catch {
    return null;
  }
}
