/*
 * Answers requests to list what a workspace's folder holds and to send chosen parts of it to a
 * hosted store. Arguments arrive untyped, so each handler checks their shape before work starts. A
 * workspace's content goes through `migrate`, which can also archive the source; the personal
 * space goes through `movePersonal`, one call at a time. Both announce the changed workspace only
 * once the move has succeeded.
 */
import { HostedError } from "@main/hosted/hosted-error";
import { answering, refusal } from "@main/ipc/answer";
import type { IpcContext } from "@main/ipc/context";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import type { MigrationReceipt, MigrationSelection } from "@shared/hosted/migration-inventory";
import { createSerialQueue } from "@shared/util/serial-queue";
import { accepts } from "@shared/util/shapes";
import * as z from "zod/mini";
import { migrationInventory } from "./backup/migration-inventory";
import { importInto, type MigrationServices } from "./migration-import";
import { movePersonal, personalOnDevice } from "./personal-move";
import { isChangedSince } from "./store/migration-archive";
import type { WorkspaceContentService } from "./store/workspace-content-service";

const isSelection = accepts(
  z.object({
    ids: z.array(z.string()),
    visibility: z.enum(["agency", "personal"]),
    archive: z.boolean(),
    sourceRevision: z.int(),
  }),
);

const isPersonalMove = accepts(z.object({ ids: z.array(z.string()), contentAuthorityId: z.string() }));

const answer = answering(refusal(HostedError), "storage");

/**
 * Throws `HostedError`, the class that `answer` is built with here, unlike its namesake for
 * content stores.
 */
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

  /** Two presses move everything once. */
  const moveInTurn = createSerialQueue();
  handle("hosted:personal-on-device", () => answer(() => personalOnDevice(registry)));
  handle("hosted:move-personal", (move) =>
    answer(async () => {
      refuseUnless(isPersonalMove(move), "invalid");
      // A second call waits until the first has put aside what it sent, so it lists only what is
      // left; with nothing left it sends nothing and still answers null.
      await moveInTurn(() => movePersonal(services, move.ids, move.contentAuthorityId));
      broadcast("content:changed", PERSONAL_CONTENT_WORKSPACE_ID);
      return null;
    }),
  );
}

async function migrate(
  services: MigrationServices,
  workspaceId: string,
  selection: MigrationSelection,
): Promise<MigrationReceipt> {
  const { registry } = services;
  const { ids, visibility, archive, sourceRevision } = selection;
  const source = registry.get(workspaceId);
  checkSelection(source, selection);
  const target =
    visibility === "personal"
      ? await registry.store(PERSONAL_CONTENT_WORKSPACE_ID, workspaceId)
      : await registry.store(workspaceId);
  // The registry can also hand out a store on this device, which is no target for this move.
  refuseUnless(target.hosted, "invalid");

  const receipt = await importInto(target, services, workspaceId, ids);
  if (archive) {
    // The folder may have changed while the import was awaited. If so, this throws: the import
    // stands, but the source isn't archived. No await lies between this check and the archiving.
    checkSelection(source, selection);
    source.archiveMigration(sourceRevision, target.root, receipt.id);
  }
  return receipt;
}

/** The user chose among what the store still holds, and gives it up only with everything moved. */
function checkSelection(store: WorkspaceContentService, selection: MigrationSelection): void {
  const { ids, archive, sourceRevision } = selection;
  const inventory = migrationInventory(store);
  refuseUnless(!inventory.archived && !isChangedSince(store, sourceRevision), "invalid");
  const movable = inventory.rows.filter(({ excluded }) => !excluded).map(({ id }) => id);
  // With a, b and c movable, the ids a and b pass without `archive` but are refused with it, since
  // c would be left behind. An excluded or unknown id is refused either way.
  refuseUnless(
    ids.every((id) => movable.includes(id)) && (!archive || movable.every((id) => ids.includes(id))),
    "invalid",
  );
}
