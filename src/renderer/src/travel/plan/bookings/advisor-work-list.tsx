import type { TripOperationState } from "@shared/records/zol-operations";

interface AdvisorWorkListProps {
  /** None while it's being read. */
  data?: TripOperationState;
  onOpen(itemId: string): void;
}

export function AdvisorWorkList(_: AdvisorWorkListProps) {
  return null;
}
