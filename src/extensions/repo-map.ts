import { readFileSync } from "node:fs";
import { REPO_MAP_ENV, REPO_MAP_VERSION, type RepoMap } from "@shared/linked-tasks/repo-set-map";

/** Where the repositories of this engine's linked task are listed, if it works on one. */
export const repoMapPath = (): string | undefined => process.env[REPO_MAP_ENV];

/** Read afresh each time: the user can add a repository to a running task. */
export function readRepoMap(path: string): RepoMap {
  const map: RepoMap = JSON.parse(readFileSync(path, "utf8"));
  if (map.version !== REPO_MAP_VERSION) throw new Error(`unsupported version ${map.version}`);
  return map;
}

/** None where there is no such task, or no telling which they are. */
export function taskFolders(): string[] {
  const path = repoMapPath();
  try {
    return path ? readRepoMap(path).repos.map(({ workPath }) => workPath) : [];
  } catch {
    return [];
  }
}
