import { refuseUnless } from "@main/content/content-error";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import type { MigrationInventory, MigrationRow } from "@shared/hosted/migration-inventory";
import { migrationInventory } from "./backup/migration-inventory";
import { subtree } from "./commands/page-tree-commands";
import { importInto, type MigrationServices } from "./migration-import";
import type { WorkspaceContentRegistry } from "./registry/workspace-content-registry";
import { readState } from "./store/state";
import type { WorkspaceContentService } from "./store/workspace-content-service";

/**
 * The personal space was a store on this device before a sign-in led to the one at the service, and is that again beside
 * a local folder. This lists what it holds, without its trash and what can't move.
 */
export function personalOnDevice(registry: WorkspaceContentRegistry): MigrationInventory {
  const store = registry.get(PERSONAL_CONTENT_WORKSPACE_ID);
  const inventory = migrationInventory(store);
  const { pages, items } = readState(store);
  const live = new Set([
    ...pages.filter(({ trashRootId }) => !trashRootId).map(({ id }) => id),
    ...items.filter(({ trashed }) => !trashed).map(({ id }) => id),
  ]);
  const canMove = ({ id, excluded }: MigrationRow) => !excluded && !inventory.archived && live.has(id);
  return { ...inventory, rows: inventory.rows.filter(canMove) };
}

/** Moves these of its pages and files to the personal space at the service, provided that it is still the one that the user saw. */
export async function movePersonal(
  services: MigrationServices,
  ids: string[],
  contentAuthorityId: string,
): Promise<void> {
  const { registry } = services;
  const target = await registry.store(PERSONAL_CONTENT_WORKSPACE_ID);
  refuseUnless(target.hosted?.contentAuthorityId === contentAuthorityId, "access-removed");
  // What another call has just moved is no longer among them.
  const moving = personalOnDevice(registry).rows.filter(({ id }) => ids.includes(id));
  if (moving.length === 0) return;
  await importInto(
    target,
    services,
    PERSONAL_CONTENT_WORKSPACE_ID,
    moving.map(({ id }) => id),
  );
  putAside(registry.get(PERSONAL_CONTENT_WORKSPACE_ID), moving);
}

/** Into the trash, but for what was changed since it was sent. What lies below a page and stays comes to the top. */
function putAside(store: WorkspaceContentService, moved: MigrationRow[]): void {
  const isUnchanged = (entry: { id: string; revision: number }) =>
    moved.some(({ id, revision }) => id === entry.id && revision === entry.revision);
  const { pages, items } = readState(store);
  const gone = new Map(pages.filter(isUnchanged).map(({ id, revision }) => [id, revision]));

  for (const { id, revision, parentId, trashRootId } of pages) {
    const stays = !gone.has(id) && !trashRootId;
    if (stays && parentId !== null && gone.has(parentId))
      store.command({ type: "move-page", id, expectedRevision: revision, parentId: null, beforeId: null });
  }
  for (const { id, parentId } of pages) {
    if (!gone.has(id) || (parentId !== null && gone.has(parentId))) continue;
    const branch = [...subtree(readState(store).pages, id)];
    const expectedPages = branch.map((inside) => ({ id: inside, revision: gone.get(inside) ?? 0 }));
    store.command({ type: "trash-page", id, expectedPages });
  }
  for (const { id, revision } of items.filter(isUnchanged))
    store.command({ type: "trash-file", id, expectedRevision: revision });
}
