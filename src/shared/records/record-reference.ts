import { validZolReference, type ZolReference, zolReference } from "@shared/content/workspace-references";
import * as z from "zod/mini";

/** Where records live. References and replies name it, and it must be the one that was asked. */
export interface ZolWorkspace {
  authorityId: string;
  workspaceId: string;
}

export const referenceToRecord = (
  { authorityId, workspaceId }: ZolWorkspace,
  entity: string,
  recordId: string,
): ZolReference => ({ authority: "zol", authorityId, workspaceId, entity, recordId });

export function belongsToWorkspace(value: unknown, workspace: ZolWorkspace): value is ZolReference {
  return (
    validZolReference(value) &&
    value.authorityId === workspace.authorityId &&
    value.workspaceId === workspace.workspaceId
  );
}

/** Names a record of one of these entities. */
export const referenceOf = (...entities: string[]) =>
  zolReference.check(z.refine(({ entity }) => entities.includes(entity)));
