import type { BlueprintState } from "@shared/records/blueprint-state";
import type { ZolModel } from "@shared/records/zol-model";
import type { OperationAction, OperationInput, OperationState } from "@shared/records/zol-operations";

export type BlueprintRead = Extract<OperationState, { kind: "blueprint" }>;

const target = { kind: "blueprint", reference: null } as const;

export const readBlueprint = (workspaceId: string) => oruDesktop.zol.operationRead(workspaceId, target);

export interface BlueprintChange extends Pick<OperationInput, "requestId" | "values"> {
  action: Extract<OperationAction, "review" | "apply" | "cancel">;
}

/** A change of the blueprint as it was read, for the model that it was read with. */
export function changeBlueprint(
  workspaceId: string,
  { modelDigest }: ZolModel,
  { revision }: BlueprintRead,
  change: BlueprintChange,
) {
  return oruDesktop.zol.operation(workspaceId, { ...target, revision, modelDigest, ...change });
}

/** What the workspace starts from: the blueprint in force, or else the suggested one. */
export const definitionOf = ({ active, suggestion }: BlueprintState) => active?.definition ?? suggestion;
