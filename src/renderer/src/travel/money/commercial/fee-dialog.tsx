import type { TripSetupState } from "@shared/records/trip-operation-state";
import type { ZolModel } from "@shared/records/zol-model";
import type { TripOperationState } from "@shared/records/zol-operations";
import type { ZolDocument, ZolRecord } from "@shared/records/zol-record";

interface FeeDialogProps {
  workspaceId: string;
  model: ZolModel;
  /** The trip. */
  record: ZolRecord;
  data: TripOperationState;
  /** Null adds one. */
  fee: TripSetupState["fees"][number] | null;
  close(): void;
  saved(): void;
  /** A document that was filed with the trip. */
  intakeEvidence?: ZolDocument;
}

/** Adds, changes or removes what the advisor charges for a trip. */
export function FeeDialog(_props: FeeDialogProps) {
  return null;
}
