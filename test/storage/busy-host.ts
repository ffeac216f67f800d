// A host that saves to all its stores without a pause until it is killed.
// Whenever a save has settled, it prints the store's file and a word that the file must hold from then on.
import { rmSync, writeFileSync, writeSync } from "node:fs";
import { homedir } from "node:os";
import { join } from "node:path";
import { RepoSetStore } from "@main/linked-tasks/repo-set-store";
import { activityStatsStore } from "@main/sessions/activity-stats";
import { ArchivedSessionsManager } from "@main/sessions/archived-sessions";
import { SessionTagManager } from "@main/sessions/session-tags";
import { loadAppSettings, saveAppSettings } from "@main/settings/settings-store";
import { WorkspaceManager } from "@main/workspaces/workspace-manager";

/** Makes the files large enough for a kill to fall inside a write. */
const BALLAST = "long-".repeat(500);

const members = process.argv
  .slice(2)
  .map((sourcePath, index) => ({ name: sourcePath, sourcePath, role: index ? "linked" : "main" }) as const);
const workspaces = new WorkspaceManager();
const tags = new SessionTagManager();
const archive = new ArchivedSessionsManager();
const repoSets = new RepoSetStore();

async function deleteSession(word: string) {
  const path = join(homedir(), `${word}.jsonl`);
  writeFileSync(path, JSON.stringify({ type: "message", timestamp: new Date() }));
  await activityStatsStore.captureBeforeDelete(path);
  rmSync(path);
}

const savers: Record<string, (word: string) => Promise<unknown>> = {
  "workspaces.json": (word) => workspaces.createWorkspace(word, `/projects/${BALLAST}${word}`),
  "session-tags.json": (word) => tags.addTag(BALLAST + word, "mine"),
  "session-auto-tags.json": (word) => tags.removeAutoTag(BALLAST + word),
  "archived-sessions.json": (word) => archive.archive(BALLAST + word),
  "activity-stats.json": deleteSession,
};

async function saveForever(file: string, save: (word: string) => Promise<unknown>): Promise<never> {
  for (;;) {
    const word = crypto.randomUUID();
    await save(word);
    writeSync(1, `${file} ${word}\n`);
  }
}

/** Saving a set waits for git most of the time; deleting an unknown one only rewrites the file. */
async function rewriteRepoSetsForever(): Promise<never> {
  for (;;) await repoSets.delete("unknown");
}

await workspaces.initialize();
const { name } = await repoSets.save({ name: crypto.randomUUID(), members });
writeSync(1, `repo-sets.json ${name}\n`);
await Promise.all([
  rewriteRepoSetsForever(),
  // Two writers to each store, so that their saves overlap.
  ...Object.entries(savers).flatMap(([file, save]) => [saveForever(file, save), saveForever(file, save)]),
  saveForever("settings.json", async (word) =>
    saveAppSettings({ defaultModel: `${(await loadAppSettings()).defaultModel} ${word}` }),
  ),
]);
