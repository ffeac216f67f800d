import type { TripSetupState } from "@shared/records/trip-operation-state";
import type { ZolModel } from "@shared/records/zol-model";
import type { TripOperationState } from "@shared/records/zol-operations";
import type { ZolRecord } from "@shared/records/zol-record";
import type { ReactNode } from "react";

interface TripCommercialProps {
  workspaceId: string;
  model: ZolModel;
  /** The trip. */
  record: ZolRecord;
  data: TripOperationState;
  refresh(): void;
  /** What has been collected of a fee, shown under it. */
  renderCollection?(fee: TripSetupState["fees"][number]): ReactNode;
}

/** A trip's contract and fees, with the history of both. */
export function TripCommercial(_props: TripCommercialProps) {
  return null;
}
