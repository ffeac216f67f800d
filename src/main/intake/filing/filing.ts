import type { WorkspaceScope } from "@main/records/workspace-scope";
import type { IntakeItem, SavedDocument } from "@shared/intake/intake-batch";
import type { IntakeServices, OpenIntake } from "../intake-services";

/** A saving of one batch. */
export interface Saving {
  services: IntakeServices;
  ask: OpenIntake["ask"];
  /** What the save was begun for; a filing asks it after every wait. */
  scope: WorkspaceScope;
  workspaceId: string;
  batchId: string;
}

/** What became of a document: where it is, and how it is called there. */
export type Filed = Pick<IntakeItem, "name" | "category"> & { saved: SavedDocument };

/** Stores a step, so that a filing that breaks off goes on where it was. */
export async function updateItem(
  { services, ask, workspaceId, batchId }: Saving,
  itemId: string,
  changes: Partial<IntakeItem>,
): Promise<void> {
  await ask("updateItem", batchId, itemId, changes);
  services.changed(workspaceId, false);
}

/**
 * Whether the user takes the equal document that is there now. What was known of it is forgotten while they look at
 * another kind of place, but not that they accept it.
 */
export const acceptsDuplicate = (
  { reuse }: IntakeItem,
  knownId: string | undefined,
  foundId: string | undefined,
): boolean => reuse && (knownId === undefined || knownId === foundId);
