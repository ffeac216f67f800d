import type { WorkspaceContentRegistry } from "@main/content/registry/workspace-content-registry";
import type { WorkspaceContentStore } from "@main/content/store/content-store";
import { lookAt } from "@main/content/store/look-at";
import type { ContentSnapshot } from "@shared/content/types";

export type Stores = Pick<WorkspaceContentRegistry, "workspaces" | "visibleWorkspaces" | "store">;

/** A store that holds content, under the workspace by which the user knows it. */
export interface ContentOwner {
  /** The workspace's id; references know the store by its own. */
  id: string;
  name: string;
  service: WorkspaceContentStore;
  /** Only to be looked at. */
  snapshot: ContentSnapshot;
}

export interface Authorities {
  owners: ContentOwner[];
  /** Some stores could not be read. */
  incomplete: boolean;
}

/** The stores that the user sees, or the one of a workspace. Workspaces over the same folder count once. */
export async function authorities(registry: Stores, workspaceId?: string): Promise<Authorities> {
  const owners: ContentOwner[] = [];
  let incomplete = false;
  for (const { id, name } of await registry.visibleWorkspaces()) {
    if (workspaceId !== undefined && id !== workspaceId) continue;
    try {
      const service = await registry.store(id);
      if (owners.some((owner) => owner.service.root === service.root)) continue;
      const snapshot = await lookAt(service);
      if (snapshot.initialized) owners.push({ id, name, service, snapshot });
    } catch {
      incomplete = true;
    }
  }
  return { owners, incomplete };
}

/** More than one when a store was copied: both have the same id, and no reference tells them apart. */
export const ownersOf = (contentWorkspaceId: string | null, owners: ContentOwner[]): ContentOwner[] =>
  owners.filter(({ snapshot }) => snapshot.contentWorkspaceId === contentWorkspaceId);

export const hasTwin = ({ snapshot }: ContentOwner, owners: ContentOwner[]): boolean =>
  ownersOf(snapshot.contentWorkspaceId, owners).length > 1;
