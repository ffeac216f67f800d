import type { LinkedRepo, LinkedTaskMode } from "@shared/workspaces/linked-task";

/** Tells an engine where its task's repo map lies. */
export const REPO_MAP_ENV = "ORU_DESKTOP_REPO_MAP_PATH";

export const REPO_MAP_VERSION = 1;

export interface RepoMapEntry extends Pick<LinkedRepo, "name" | "role" | "workPath" | "branch"> {
  /** Whether the user trusted `workPath` when the map was written. */
  trusted: boolean;
}

/** The file from which the agent learns, on every turn, which repositories its task spans. */
export interface RepoMap {
  version: typeof REPO_MAP_VERSION;
  setName: string;
  mode: LinkedTaskMode;
  repos: RepoMapEntry[];
}

export function serializeRepoMap({ setName, mode, repos }: Omit<RepoMap, "version">): string {
  const map: RepoMap = {
    version: REPO_MAP_VERSION,
    setName,
    mode,
    repos: repos.map(({ name, role, workPath, branch, trusted }) => ({
      name,
      role,
      workPath,
      branch,
      trusted,
    })),
  };
  return JSON.stringify(map, null, 2);
}
