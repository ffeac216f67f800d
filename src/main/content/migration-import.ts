import { HostedError } from "@main/hosted/hosted-error";
import type { MigrationReceipt } from "@shared/hosted/migration-inventory";
import { errorCode } from "@shared/util/errors";
import { accepts } from "@shared/util/shapes";
import * as z from "zod/mini";
import type { WorkspaceContentRegistry } from "./registry/workspace-content-registry";
import type { WorkspaceContentStore } from "./store/content-store";

export interface MigrationServices {
  registry: WorkspaceContentRegistry;
  /** Adds to a store's backup what the host knows of its files beside the store. */
  localBackup?: (workspaceId: string, backup: string) => string | Promise<string>;
}

const isReceipt = accepts(
  z.object({ id: z.string(), sourceAuthority: z.string(), targetAuthority: z.string() }),
);

/** The revisions that imports without an answer were sent for, by the target's root. */
const unanswered = new Map<string, number>();

/**
 * The service may have carried out an import whose answer was lost, which changed the target's revision. The next try
 * names the first one again: only as the same request does it get the answer of the first.
 */
async function sendOnce(target: WorkspaceContentStore, backup: string, ids: string[]): Promise<unknown> {
  const earlier = unanswered.get(target.root);
  const revision = earlier ?? (await target.snapshot()).revision;
  unanswered.set(target.root, revision);
  try {
    const receipt = await target.migrationImport(backup, ids, revision);
    unanswered.delete(target.root);
    return receipt;
  } catch (error) {
    if (errorCode(error) !== "conflict") throw error;
    unanswered.delete(target.root);
    if (earlier === undefined) throw error;
    return sendOnce(target, backup, ids);
  }
}

/** Sends pages and files of a workspace's folder to a store at the service, which has to say that it took these. */
export async function importInto(
  target: WorkspaceContentStore,
  { registry, localBackup = (_workspaceId, backup) => backup }: MigrationServices,
  workspaceId: string,
  ids: string[],
): Promise<MigrationReceipt> {
  const source = registry.get(workspaceId);
  const { contentWorkspaceId } = source.snapshot();
  const content = source.backup();
  const backup = await localBackup(workspaceId, content);
  const receipt = await sendOnce(target, backup, ids);
  const isOurs =
    isReceipt(receipt) &&
    receipt.sourceAuthority === contentWorkspaceId &&
    receipt.targetAuthority === target.hosted?.contentAuthorityId;
  if (!isOurs) throw new HostedError("storage");
  return receipt as MigrationReceipt;
}
