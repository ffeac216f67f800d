import { rm } from "node:fs/promises";
import { join } from "node:path";
import { getGuiDataPath } from "@main/storage/app-data-paths";
import { writeFileAtomic } from "@main/storage/atomic-write";
import { workspaceTrustStore } from "@main/trust/workspace-trust";
import type { OruStartOptions } from "@shared/engine/start-options";
import { REPO_MAP_ENV, serializeRepoMap } from "@shared/linked-tasks/repo-set-map";
import type { LinkedTask } from "@shared/workspaces/linked-task";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";

const REPO_MAPS_DIR = "repo-maps";
const REPO_SET_EXTENSION_FILE = "oru-desktop-repo-set.js";

const repoMapPath = (workspaceId: string) => join(getGuiDataPath(REPO_MAPS_DIR), `${workspaceId}.json`);

/** The extension reads the map on every turn, so a running engine needs no restart to see a change. */
export function writeRepoMap(workspaceId: string, task: LinkedTask): Promise<void> {
  const repos = task.repos.map((repo) => ({
    ...repo,
    trusted: workspaceTrustStore.isTrusted(repo.workPath),
  }));
  return writeFileAtomic(repoMapPath(workspaceId), serializeRepoMap({ ...task, repos }));
}

export function deleteRepoMap(workspaceId: string): Promise<void> {
  return rm(repoMapPath(workspaceId), { force: true });
}

/** For a linked task, writes its map anew and adds what tells the engine of it. */
export async function withRepoMap(
  { id: workspaceId, linkedTask: task }: WorkspaceRecord,
  options: OruStartOptions,
  resolveAgentResource: (fileName: string) => string,
): Promise<OruStartOptions> {
  if (!task) return options;
  await writeRepoMap(workspaceId, task);
  return {
    ...options,
    args: [...(options.args ?? []), "-e", resolveAgentResource(REPO_SET_EXTENSION_FILE)],
    env: { ...options.env, [REPO_MAP_ENV]: repoMapPath(workspaceId) },
  };
}
