import type { TripOperationState } from "@shared/records/zol-operations";

interface TripDateWarningProps {
  date?: string | null;
  dates: TripOperationState["tripDates"];
}

export function TripDateWarning(_: TripDateWarningProps) {
  return null;
}
