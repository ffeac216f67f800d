import { validZolReference, type ZolReference } from "@shared/content/workspace-references";
import * as z from "zod/mini";

/** Where records live. References and replies name it, and it must be the one that was asked. */
export interface ZolWorkspace {
  authorityId: string;
  workspaceId: string;
}

export function belongsToWorkspace(value: unknown, workspace: ZolWorkspace): value is ZolReference {
  return (
    validZolReference(value) &&
    value.authorityId === workspace.authorityId &&
    value.workspaceId === workspace.workspaceId
  );
}

export const zolReference = z.custom<ZolReference>(validZolReference);

/** Names a record of one of these entities. */
export const referenceOf = (...entities: string[]) =>
  z.custom<ZolReference>((value) => validZolReference(value) && entities.includes(value.entity));
