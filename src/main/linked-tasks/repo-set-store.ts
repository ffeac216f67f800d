import { appLog } from "@main/log/app-log";
import { getGuiDataPath } from "@main/storage/app-data-paths";
import { BackedUpJsonFile } from "@main/storage/backed-up-json";
import { newRecordId } from "@main/util/record-id";
import { resolveRepoSetDraft } from "@main/workspaces/linked/repo-set-drafts";
import { t } from "@shared/i18n/translate";
import { repoSetMember } from "@shared/linked-tasks/channels";
import type { RepoSet, RepoSetDraft } from "@shared/workspaces/repo-set";
import { z } from "zod";

const REPO_SETS_FILE = "repo-sets.json";
const REPO_SETS_FILE_VERSION = 1;

const repoSet = z.object({
  id: z.string(),
  name: z.string(),
  members: z.array(repoSetMember),
  createdAt: z.number(),
  updatedAt: z.number(),
});

const storedRepoSets = z.object({
  version: z.number().catch(REPO_SETS_FILE_VERSION),
  sets: z
    .array(z.unknown())
    .transform((entries) => entries.flatMap((entry) => repoSet.safeParse(entry).data ?? [])),
});

function requireSet(sets: RepoSet[], id: string): RepoSet {
  const found = sets.find((set) => set.id === id);
  if (!found) throw new Error(t("repoSets.errors.notFound"));
  return found;
}

/** The saved repository sets: read on first use, then one list in memory that every change edits in place. */
export class RepoSetStore {
  private readonly file;
  private loaded?: Promise<RepoSet[]>;

  constructor(path = getGuiDataPath(REPO_SETS_FILE)) {
    this.file = new BackedUpJsonFile(path, storedRepoSets);
  }

  async list(): Promise<RepoSet[]> {
    return (await this.load()).toSorted((a, b) => a.name.localeCompare(b.name));
  }

  async get(id: string): Promise<RepoSet> {
    return requireSet(await this.load(), id);
  }

  async save(draft: RepoSetDraft): Promise<RepoSet> {
    const { id, name, members } = await resolveRepoSetDraft(draft);
    const sets = await this.load();
    const now = Date.now();
    const existing = id === undefined ? null : requireSet(sets, id);
    const saved: RepoSet = existing
      ? { ...existing, name, members, updatedAt: now }
      : { id: newRecordId("rs", 6, now), name, members, createdAt: now, updatedAt: now };
    sets[existing ? sets.indexOf(existing) : sets.length] = saved;
    await this.persist(sets);
    return saved;
  }

  async delete(id: string): Promise<void> {
    const sets = await this.load();
    const index = sets.findIndex((set) => set.id === id);
    if (index >= 0) sets.splice(index, 1);
    await this.persist(sets);
  }

  private load(): Promise<RepoSet[]> {
    this.loaded ??= this.file.read().then((stored) => stored?.sets ?? []);
    return this.loaded;
  }

  private async persist(sets: RepoSet[]): Promise<void> {
    try {
      await this.file.write(() => ({ version: REPO_SETS_FILE_VERSION, sets }));
    } catch (error) {
      appLog.error("repo-sets", `Failed to save ${REPO_SETS_FILE}`, error);
      throw error;
    }
  }
}
