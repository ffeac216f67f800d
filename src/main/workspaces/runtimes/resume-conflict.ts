import { newestFirst, projectSessionFiles } from "@main/sessions/files/session-directories";
import { engineProjectSessionDirs, findLatestProjectSession } from "@main/sessions/latest-project-session";
import type { AgentEngineKind } from "@shared/engine/engine-kind";
import { pathsEqual } from "@shared/files/path-compare";
import type { RuntimeTable } from "./runtime-table";

/** The files an engine told to continue may take: the newest of the folder, or the newest that has content. */
export async function resumeCandidates(engine: AgentEngineKind, folder: string): Promise<string[]> {
  const directories = await engineProjectSessionDirs(engine, folder);
  const [listings, latest] = await Promise.all([
    Promise.all(directories.map(projectSessionFiles)),
    findLatestProjectSession(directories),
  ]);
  const newest = listings.flat().sort(newestFirst)[0]?.path;
  return [newest, latest].filter((path) => typeof path === "string");
}

/** Whether continuing in a folder could take the session of an open tab, or of one still starting there. */
export function wouldTakeOpenSession(runtimes: RuntimeTable, folder: string, candidates: string[]): boolean {
  return (
    candidates.some((path) => runtimes.ownerOfFile(path)) ||
    runtimes.all.some(({ claimedFolder }) => claimedFolder !== null && pathsEqual(claimedFolder, folder))
  );
}
