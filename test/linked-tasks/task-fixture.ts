/*
 * Starts a host in a fresh home, saves the given repositories as one set and returns a createTask
 * that opens linked tasks on it. The home has to be set up first, since the host started after it
 * keeps its data there.
 */
import { basename, join } from "node:path";
import type { LinkedTaskMode } from "@shared/workspaces/linked-task";
import { installEngine } from "@test/support/engine";
import { startHost } from "@test/support/host";
import { freshHome } from "@test/support/sandbox";
import { expect } from "vitest";

/** A host with a saved set of the repositories, each named after its folder; the first is the main one. */
export async function hostWithSet(repos: string[]) {
  const { dataDir } = freshHome();
  const engine = installEngine();
  const { bridge, workspaceManager } = await startHost();
  const set = await bridge.repoSets.save({
    name: "Shop",
    members: repos.map((sourcePath, index) => ({
      name: basename(sourcePath),
      sourcePath,
      role: index === 0 ? "main" : "linked",
    })),
  });

  async function createTask(mode: LinkedTaskMode, name?: string) {
    const tab = await bridge.linkedTask.create({ setId: set.id, mode, name });
    // Takes a new snapshot at each call; a stored one would never show the session path that the
    // poll below waits for.
    const runtime = () => workspaceManager.tabs.activeIn(tab.id)!.snapshot();
    await expect.poll(() => runtime().sessionPath).not.toBeNull();
    return {
      ...tab,
      runtime,
      repos: tab.linkedTask!.repos,
      workPaths: tab.linkedTask!.repos.map(({ workPath }) => workPath),
      mapPath: join(dataDir, "repo-maps", `${tab.id}.json`),
    };
  }

  return { bridge, engine, workspaceManager, createTask };
}
