import { newestFirst, projectSessionFiles } from "@main/sessions/files/session-directories";
import { engineProjectSessionDirs, findLatestProjectSession } from "@main/sessions/latest-project-session";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import type { OruStartOptions } from "@shared/engine/start-options";
import { pathsEqual } from "@shared/files/path-compare";
import type { RuntimeTable } from "./runtime-table";
import type { SessionRuntime } from "./session-runtime";

/** The files an engine told to continue may take: the newest of the folder, or the newest that has content. */
async function resumeCandidates(engine: AgentEngineKind, folder: string): Promise<string[]> {
  const directories = await engineProjectSessionDirs(engine, folder);
  const [listings, latest] = await Promise.all([
    Promise.all(directories.map(projectSessionFiles)),
    findLatestProjectSession(directories),
  ]);
  const newest = listings.flat().sort(newestFirst)[0]?.path;
  return [newest, latest].filter((path) => typeof path === "string");
}

export function resumesLatestSession({
  continueSession,
  sessionPath,
  forkSessionPath,
}: OruStartOptions): boolean {
  return continueSession === true && !sessionPath && !forkSessionPath;
}

/**
 * Notes that a runtime is about to take or make a session in a folder. One that resumes waits for the tabs that
 * began before it there, since which files those have is known only once they are up.
 */
export async function claimFolder(runtimes: RuntimeTable, runtime: SessionRuntime, options: OruStartOptions) {
  const { cwd, sessionPath } = options;
  if (sessionPath || !cwd) return;
  const earlier = runtimes.all.filter(({ claimedFolder }) => claimedFolder && pathsEqual(claimedFolder, cwd));
  runtime.claimedFolder = cwd;
  if (resumesLatestSession(options)) await Promise.allSettled(earlier.map(({ launch }) => launch?.done));
}

/** Two engines must never write one file, so a start that would resume another tab's session begins anew. */
export async function avoidResumeConflict(
  runtimes: RuntimeTable,
  options: OruStartOptions,
): Promise<OruStartOptions> {
  const { cwd, engine } = options;
  if (!resumesLatestSession(options) || !cwd || !engine) return options;
  const candidates = await resumeCandidates(engine, cwd);
  return { ...options, continueSession: !candidates.some((path) => runtimes.ownerOfFile(path)) };
}
