import type { ZolReference } from "@shared/content/workspace-references";
import type { ZolModel } from "@shared/records/zol-model";

export interface TripOperationsProps {
  workspaceId: string;
  model: ZolModel;
  /** The trip. */
  reference: ZolReference;
  mode?: "work" | "itinerary" | "bookings";
  /** Only this booking. */
  bookingId?: string;
  /** Heads the trip in a list of trips. */
  workTitle?: string;
  /** Called with the trip's record id, and -1 while its work isn't known. */
  onWorkCount?(tripId: string, count: number): void;
}

/** Where an advisor works on the plan of one trip, and on its bookings. */
export function TripOperations(_props: TripOperationsProps) {
  return null;
}
