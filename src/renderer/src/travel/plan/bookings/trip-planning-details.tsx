import type { TripItemPlanning } from "@shared/records/trip-item-planning";

interface TripPlanningDetailsProps {
  details?: TripItemPlanning;
  workspaceId: string;
  /** The workspace's name on screen. */
  name: string;
}

export function TripPlanningDetails(_: TripPlanningDetailsProps) {
  return null;
}
