import { HostedError } from "@main/hosted/hosted-error";
import type { MigrationReceipt } from "@shared/hosted/migration-inventory";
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
  const { revision } = await target.snapshot();
  const backup = await localBackup(workspaceId, content);
  const receipt = await target.migrationImport(backup, ids, revision);
  const isOurs =
    isReceipt(receipt) &&
    receipt.sourceAuthority === contentWorkspaceId &&
    receipt.targetAuthority === target.hosted?.contentAuthorityId;
  if (!isOurs) throw new HostedError("storage");
  return receipt as MigrationReceipt;
}
