import type { OperationState } from "@shared/records/zol-operations";

export type BriefState = Extract<OperationState, { kind: "brief" }>;
export type DefaultsState = Extract<OperationState, { kind: "defaults" }>;
