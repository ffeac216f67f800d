import type { FamilyKind } from "@shared/records/family-records";

export interface FamilyOwnedRecordsProps {
  workspaceId: string;
  /** The kinds to choose from, the first of them shown first. */
  kinds: readonly FamilyKind[];
  /** Whether this connection may write them. */
  writable: boolean;
}

/** The records that the household writes itself, to read and to change. */
export function FamilyOwnedRecords({ workspaceId }: FamilyOwnedRecordsProps) {
  return workspaceId;
}
