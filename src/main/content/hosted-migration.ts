import { HostedError } from "@main/hosted/hosted-error";
import { answering, refusal } from "@main/ipc/answer";
import type { IpcContext } from "@main/ipc/context";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import type {
  MigrationInventory,
  MigrationReceipt,
  MigrationSelection,
} from "@shared/hosted/migration-inventory";
import { accepts } from "@shared/util/shapes";
import * as z from "zod/mini";
import { migrationInventory } from "./backup/migration-inventory";
import type { WorkspaceContentRegistry } from "./registry/workspace-content-registry";
import { isChangedSince } from "./store/migration-archive";
import type { WorkspaceContentService } from "./store/workspace-content-service";

interface MigrationServices {
  registry: WorkspaceContentRegistry;
  /** Adds to a store's backup what the host knows of its files beside the store. */
  localBackup?: (workspaceId: string, backup: string) => string | Promise<string>;
}

const isSelection = accepts(
  z.object({
    ids: z.array(z.string()),
    visibility: z.enum(["agency", "personal"]),
    archive: z.boolean(),
    sourceRevision: z.int(),
  }),
);

const isReceipt = accepts(
  z.object({ id: z.string(), sourceAuthority: z.string(), targetAuthority: z.string() }),
);

const answer = answering(refusal(HostedError), "storage");

function refuseUnless(allowed: unknown, code: string): asserts allowed {
  if (!allowed) throw new HostedError(code);
}

/** Moving the content of a workspace's folder to the hosted service. */
export function registerMigrationHandlers(
  { handle, broadcast }: IpcContext,
  services: MigrationServices,
): void {
  const { registry } = services;
  const ofWorkspace = <Value>(id: unknown, work: (workspaceId: string) => Value | Promise<Value>) =>
    answer(() => {
      refuseUnless(typeof id === "string", "invalid");
      services.registry.assertWorkspace(id);
      return work(id);
    });

  handle("hosted:migration-inventory", (id) =>
    ofWorkspace(id, (workspaceId) => migrationInventory(registry.get(workspaceId))),
  );
  handle("hosted:migrate", (id, selection) =>
    ofWorkspace(id, async (workspaceId) => {
      refuseUnless(isSelection(selection), "invalid");
      const receipt = await migrate(services, workspaceId, selection);
      broadcast("content:changed", workspaceId);
      return receipt;
    }),
  );
}

async function migrate(
  { registry, localBackup = (_workspaceId, backup) => backup }: MigrationServices,
  workspaceId: string,
  selection: MigrationSelection,
): Promise<MigrationReceipt> {
  const { ids, visibility, archive, sourceRevision } = selection;
  const source = registry.get(workspaceId);
  const { sourceAuthority } = checkSelection(source, selection);
  const target =
    visibility === "personal"
      ? await registry.store(PERSONAL_CONTENT_WORKSPACE_ID, workspaceId)
      : await registry.store(workspaceId);
  refuseUnless(target.hosted, "invalid");

  const { revision } = await target.snapshot();
  const backup = await localBackup(workspaceId, source.backup());
  const receipt = await target.migrationImport(backup, ids, revision);
  refuseUnless(
    isReceipt(receipt) &&
      receipt.sourceAuthority === sourceAuthority &&
      receipt.targetAuthority === target.hosted.contentAuthorityId,
    "storage",
  );
  if (archive) {
    checkSelection(source, selection);
    source.archiveMigration(sourceRevision, target.root, receipt.id);
  }
  return receipt as MigrationReceipt;
}

/** The user chose among what the store still holds, and gives it up only with everything moved. */
function checkSelection(store: WorkspaceContentService, selection: MigrationSelection): MigrationInventory {
  const { ids, archive, sourceRevision } = selection;
  const inventory = migrationInventory(store);
  refuseUnless(!inventory.archived && !isChangedSince(store, sourceRevision), "invalid");
  const movable = inventory.rows.filter(({ excluded }) => !excluded).map(({ id }) => id);
  refuseUnless(
    ids.every((id) => movable.includes(id)) && (!archive || movable.every((id) => ids.includes(id))),
    "invalid",
  );
  return inventory;
}
