import type { BlueprintState } from "@shared/records/blueprint-state";
import type { OperationAction, OperationInput, OperationState } from "@shared/records/zol-operations";

export type BlueprintRead = Extract<OperationState, { kind: "blueprint" }>;

export type ChangeBlueprint = (
  action: Extract<OperationAction, "review" | "apply" | "cancel">,
  values: OperationInput["values"],
) => void;

/** What the workspace starts from: the blueprint in force, or else the suggested one. */
export const definitionOf = ({ active, suggestion }: BlueprintState) => active?.definition ?? suggestion;
