import type { TripArrangement } from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";

interface ShownState {
  data?: TripOperationState | null;
  historical?: boolean;
}

/** What kind of item it is. The record tells what it is today, which says nothing of an older plan. */
export const itemKind = ({ id, planning }: TripArrangement, { data, historical }: ShownState) =>
  planning?.kind || (historical ? null : data?.bookingDetails?.find((each) => each.id === id)?.kind);
