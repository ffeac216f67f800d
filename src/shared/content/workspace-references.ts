import { validZolReference, type ZolReference } from "./workspace-conversation";

interface ReferenceTarget {
  /** The id of the store that holds the target, which is not the id of a registered workspace. */
  workspaceId: string;
  itemId: string;
  /** Empty unless the target is a section or a block. */
  blockId: string;
  /** 0 follows the current revision. */
  revision: number;
}

export interface LocalReference extends ReferenceTarget {
  authority: "workspace-content";
  targetKind: "page" | "file" | "section" | "block";
}

interface RecordReference extends ReferenceTarget {
  authority: "zol";
  targetKind: "record";
  authorityId: string;
  entity: string;
}

/** Addresses anything that a page can point at. */
export type ContentReference = LocalReference | RecordReference;

/** Without label and view, and with the keys in one order, so that its JSON text can serve as a key. */
export function referenceIdentity(reference: ContentReference): ContentReference {
  const { workspaceId, itemId, blockId, revision } = reference;
  if (reference.authority === "zol") {
    const { authority, authorityId, entity, targetKind } = reference;
    return { authority, authorityId, entity, workspaceId, itemId, targetKind, blockId, revision };
  }
  const { authority, targetKind } = reference;
  return { authority, workspaceId, itemId, targetKind, blockId, revision };
}

export function zolRecordReference(reference: ContentReference): ZolReference {
  if (reference.authority === "zol") {
    const { authority, authorityId, workspaceId, entity, itemId } = reference;
    const record = { authority, authorityId, workspaceId, entity, recordId: itemId };
    if (validZolReference(record)) return record;
  }
  throw new Error("invalid reference");
}
