import type { ContractEvent } from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";
import type { ZolDocument } from "@shared/records/zol-record";

interface ContractDialogProps {
  workspaceId: string;
  data: TripOperationState;
  kind: ContractEvent["kind"];
  close(): void;
  saved(): void;
  /** A document that was filed with the trip. */
  intakeEvidence?: ZolDocument;
}

/** Records what has happened with the contract. It sends and signs nothing. */
export function ContractDialog(_props: ContractDialogProps) {
  return null;
}
