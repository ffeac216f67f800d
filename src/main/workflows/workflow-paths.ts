import { readdir } from "node:fs/promises";
import { basename, join, resolve } from "node:path";
import { engineProjectSessionDirs } from "@main/sessions/latest-project-session";
import { getQuonSessionsRoot, getSessionsRoot } from "@main/sessions/oru-paths";
import { getHomeDir } from "@main/storage/app-data-paths";
import { sha256 } from "@main/util/digest";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import { SESSION_FILE_EXTENSION } from "@shared/sessions/session-id";

// Where the engines' workflow extension keeps its files.

export const WORKFLOW_PROJECT_KEY_RE = /^[a-z0-9._-]{1,60}-[0-9a-f]{12}$/;
export const RUN_FILE_EXTENSION = ".json";

const MAX_SLUG_CHARS = 48;
const HASH_DIGITS = 12;

/** The extension's folder below the home folder, and below a project. */
export const workflowFolder = (parent: string, engine: AgentEngineKind) =>
  join(parent, `.${engine}`, "workflows");

export const workflowHome = (engine: AgentEngineKind) => workflowFolder(getHomeDir(), engine);

export const workflowProjectsDir = (engine: AgentEngineKind) => join(workflowHome(engine), "projects");

export const projectRunsDir = (key: string, engine: AgentEngineKind) =>
  join(workflowProjectsDir(engine), key, "runs");

export const oruSessionsRoot = (engine: AgentEngineKind) =>
  engine === "quon" ? getQuonSessionsRoot() : getSessionsRoot();

export async function workflowSessionsDir(folder: string, engine: AgentEngineKind): Promise<string> {
  const [current = ""] = await engineProjectSessionDirs(engine, resolve(folder));
  return current;
}

function sanitizeProjectName(name: string): string {
  const dashed = name.toLowerCase().replace(/[^a-z0-9._-]+/g, "-");
  return dashed.replace(/^-+|-+$/g, "").slice(0, MAX_SLUG_CHARS) || "project";
}

/** Must equal the key that the extension computes. */
export function workflowProjectKey(folder: string): string {
  const path = resolve(folder);
  const hash = sha256(path).slice(0, HASH_DIGITS);
  return `${sanitizeProjectName(basename(path))}-${hash}`;
}

export const slugFromProjectKey = (key: string) => key.slice(0, -(HASH_DIGITS + 1)) || key;

/** In the order of the listing; none when the folder can't be listed. */
export async function filesEndingIn(extension: string, folder: string): Promise<string[]> {
  const names = await readdir(folder).catch(() => []);
  return names.filter((name) => name.endsWith(extension)).map((name) => join(folder, name));
}

/** A session file's name begins with the time it was made. */
export async function sessionFilesNewestFirst(folder: string): Promise<string[]> {
  return (await filesEndingIn(SESSION_FILE_EXTENSION, folder)).sort().reverse();
}
