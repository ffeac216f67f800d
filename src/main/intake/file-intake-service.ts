import { appLog } from "@main/log/app-log";
import type { IntakeBatch } from "@shared/intake/intake-batch";
import { createBatchJobs } from "./batch-jobs";
import { candidates } from "./candidates";
import { type Paging, pageFiles, privateSearch, privateText } from "./documents";
import { readIntakeDocument } from "./extraction/read-document";
import { type IntakeServices, openIntake, privateStore } from "./intake-services";
import { withExtractedTexts } from "./migration-texts";
import { reindex } from "./reindex";
import { createRestoredTexts } from "./restored-texts";
import { createStoreClient } from "./store/store-client";
import { suggestIntake } from "./suggestions/suggest-intake";

/** What it brings itself. */
type Own = "readDocument" | "suggest" | "storeAt";
type Options = Omit<IntakeServices, Own> & Partial<Pick<IntakeServices, Own>>;

/**
 * Documents on their way into a workspace: handed in, read, reviewed by the user and filed, once each. Every function
 * takes the workspace's id first and checks what else it is given; refusals are `ZolReadError`s.
 */
export function createFileIntakeService(options: Options) {
  const stores = createStoreClient();
  const services: IntakeServices = {
    readDocument: readIntakeDocument,
    suggest: suggestIntake,
    storeAt: stores.storeAt,
    ...options,
  };
  const jobs = createBatchJobs(services);
  const restoredTexts = createRestoredTexts(services);
  /** The workspaces in which `recoverRest` is at work. */
  const recovering = new Set<string>();

  async function ofWorkspace(workspaceId: string) {
    const { ask } = await openIntake(services, workspaceId);
    return ask;
  }

  /** One batch at a time, so that whatever the user does comes between. What a quit leaves waits for the next start. */
  async function recoverRest(workspaceId: string): Promise<void> {
    if (recovering.has(workspaceId)) return;
    recovering.add(workspaceId);
    try {
      let isListed: boolean | null = false;
      while (isListed !== null) {
        if (isListed) services.changed(workspaceId, false);
        isListed = await (await ofWorkspace(workspaceId))("recoverNext");
      }
    } catch (error) {
      appLog.warn("intake", "An earlier import could not be looked at", error);
    } finally {
      recovering.delete(workspaceId);
    }
  }

  return {
    start: jobs.start,
    resume: jobs.resume,
    pause: jobs.pause,
    save: jobs.save,
    read: async (workspaceId: string, id: unknown): Promise<IntakeBatch> =>
      (await ofWorkspace(workspaceId))("read", id),
    /** The batches that aren't finished, newest first. Old ones may join them later, which is a change like others. */
    async pending(workspaceId: string): Promise<IntakeBatch[]> {
      const ask = await ofWorkspace(workspaceId);
      const batches = ask("unfinished");
      void recoverRest(workspaceId);
      return batches;
    },
    async review(workspaceId: string, input: unknown): Promise<IntakeBatch> {
      const ask = await ofWorkspace(workspaceId);
      const batch = await ask("review", input);
      services.changed(workspaceId, false);
      return batch;
    },
    candidates: (workspaceId: string, search?: unknown) => candidates(services, workspaceId, search),
    async preview(workspaceId: string, input: unknown) {
      const { id, itemId } = Object(input) as Record<string, unknown>;
      return (await ofWorkspace(workspaceId))("encodedOriginal", id, itemId);
    },

    reindex: (workspaceId: string, input: unknown) => reindex(services, workspaceId, input),
    pageFiles(workspaceId: string, query: unknown, paging?: Paging) {
      void restoredTexts.readRest(workspaceId);
      return pageFiles(services, workspaceId, query, paging);
    },
    async privateSearch(workspaceId: string, query: unknown): Promise<string[]> {
      const found = await privateSearch(services, workspaceId, query);
      void restoredTexts.readRest(workspaceId);
      return found;
    },
    privateText: (workspaceId: string, id: string) => privateText(services, workspaceId, id),
    privateStore: (workspaceId: string) => privateStore(services, workspaceId),
    restored: restoredTexts.restored,
    localMigrationBackup: (workspaceId: string, backup: string) =>
      withExtractedTexts(services.directory, workspaceId, backup),

    close(): void {
      jobs.close();
      restoredTexts.close();
      stores.close();
    },
  };
}

export type FileIntakeService = ReturnType<typeof createFileIntakeService>;
