import { join } from "node:path";
import type { WorkspaceContentRegistry } from "@main/content/registry/workspace-content-registry";
import type { WorkspaceContentStore } from "@main/content/store/content-store";
import { lookAt } from "@main/content/store/look-at";
import type { ZolReadService } from "@main/records/client/zol-read-service";
import { takeWorkspaceScope, type WorkspaceScope } from "@main/records/workspace-scope";
import { sha256 } from "@main/util/digest";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import type { ContentItem } from "@shared/content/types";
import type { ReadDocument } from "./extraction/read-document";
import type { AskStore } from "./store/store-client";
import type { SuggestIntake } from "./suggestions/suggest-intake";

/** What file intake works with. */
export interface IntakeServices {
  /** The data folder. */
  directory: string;
  registry: WorkspaceContentRegistry;
  records: ZolReadService;
  /** A batch of the workspace changed; `saved` when documents were filed or can be found now. */
  changed(workspaceId: string, saved: boolean): void;
  readDocument: ReadDocument;
  suggest: SuggestIntake;
  storeAt(file: string): AskStore;
}

/** What belongs to a workspace under one owner: its hosted content store, if it has one. */
export interface OpenIntake {
  ask: AskStore;
  owner?: string;
}

const ownerOf = ({ hosted, root }: WorkspaceContentStore): string | undefined => (hosted ? root : undefined);

export const databaseFile = (directory: string, workspaceId: string, owner?: string): string => {
  const key = owner === undefined ? workspaceId : JSON.stringify([workspaceId, owner]);
  return join(directory, "file-intake", sha256(key), "intake.sqlite");
};

/** A workspace that signs in to another account, or out, has other batches. */
export async function openIntake(services: IntakeServices, workspaceId: string): Promise<OpenIntake> {
  const { registry, directory, storeAt } = services;
  const owner = ownerOf(await registry.store(workspaceId));
  return { ask: storeAt(databaseFile(directory, workspaceId, owner)), owner };
}

export const intakeScope = (
  { registry, records }: IntakeServices,
  workspaceId: string,
): Promise<WorkspaceScope> =>
  takeWorkspaceScope((id) => registry.store(id), records.connectionIdentity, workspaceId);

/** Others see only what an agency's workspace keeps; a workspace can also be bound to the user's own space. */
export const isShared = ({ hosted }: WorkspaceContentStore): boolean => hosted?.visibility === "agency";

/** The store of the user's own documents: beside a shared one, the personal one of the same account. */
export async function privateStore(
  { registry }: Pick<IntakeServices, "registry">,
  workspaceId: string,
): Promise<WorkspaceContentStore> {
  const store = await registry.store(workspaceId);
  return isShared(store) ? registry.store(PERSONAL_CONTENT_WORKSPACE_ID, workspaceId) : store;
}

/** Where the documents of a page go. */
export const storeOfPages = (
  services: IntakeServices,
  workspaceId: string,
  kind: "private" | "page" | "shared" | undefined,
) => (kind === "page" ? services.registry.store(workspaceId) : privateStore(services, workspaceId));

export async function fileWithDigest(
  store: WorkspaceContentStore,
  digest: string,
): Promise<ContentItem | undefined> {
  const { items } = await lookAt(store);
  return items.find((item) => !item.trashed && item.digest === digest);
}
