import { contentErrorCode } from "@main/content/content-error";
import type { WorkspaceContentRegistry } from "@main/content/registry/workspace-content-registry";
import type { WorkspaceContentStore } from "@main/content/store/content-store";
import { lookAt } from "@main/content/store/look-at";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import { isPersonalSpace } from "@shared/content/personal-space";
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
  /** Private to another account than that of the workspace that asks: links lead there, but nothing of it is listed. */
  isOthers: boolean;
}

interface Authorities {
  owners: ContentOwner[];
  /** Some stores could not be read. */
  incomplete: boolean;
  /** One of them is at a service that is away. */
  isAway: boolean;
}

interface Viewpoint {
  /** The workspace that asks. */
  viewer?: string;
  /** Leaves out the stores of all others. */
  onlyOwn?: boolean;
}

/** "Personal" may show another account's space than the one of the workspace that asks, which is there as well then. */
async function placesFor(
  registry: Stores,
  own: WorkspaceContentStore | null,
): Promise<{ id: string; name: string }[]> {
  const visible = await registry.visibleWorkspaces();
  const personal = visible.find(({ id }) => id === PERSONAL_CONTENT_WORKSPACE_ID);
  const isApart = own && personal && own.workspaceId !== personal.id;
  return isApart ? [...visible, { id: own.workspaceId, name: personal.name }] : visible;
}

/**
 * The stores that the user sees. Workspaces over the same folder count once: as the one that asks, or else the first.
 * Whoever asks in a copy of a store means that one, so its other copies aren't there.
 */
export async function authorities(
  registry: Stores,
  { viewer, onlyOwn = false }: Viewpoint = {},
): Promise<Authorities> {
  const owners: ContentOwner[] = [];
  let incomplete = false;
  let isAway = false;
  const own = await registry.store(PERSONAL_CONTENT_WORKSPACE_ID, viewer).catch(() => null);
  for (const { id, name } of await placesFor(registry, own)) {
    if (onlyOwn && id !== viewer) continue;
    try {
      const service = await registry.store(id);
      const known = owners.findIndex((owner) => owner.service.root === service.root);
      if (known >= 0 && id !== viewer) continue;
      const snapshot = await lookAt(service);
      if (!snapshot.initialized) continue;
      const isOthers = isPersonalSpace(id) && service.root !== own?.root;
      const owner = { id, name, service, snapshot, isOthers };
      if (known >= 0) owners[known] = owner;
      else owners.push(owner);
    } catch (error) {
      incomplete = true;
      isAway ||= contentErrorCode(error) === "offline";
    }
  }
  const asking = owners.find(({ id }) => id === viewer);
  const isOtherCopy = (owner: ContentOwner) =>
    owner !== asking && owner.snapshot.contentWorkspaceId === asking?.snapshot.contentWorkspaceId;
  return { owners: owners.filter((owner) => !isOtherCopy(owner)), incomplete, isAway };
}

/** More than one when a store was copied and neither asks: both have the same id, and no reference tells them apart. */
export const ownersOf = (contentWorkspaceId: string | null, owners: ContentOwner[]): ContentOwner[] =>
  owners.filter(({ snapshot }) => snapshot.contentWorkspaceId === contentWorkspaceId);

export const hasTwin = ({ snapshot }: ContentOwner, owners: ContentOwner[]): boolean =>
  ownersOf(snapshot.contentWorkspaceId, owners).length > 1;
