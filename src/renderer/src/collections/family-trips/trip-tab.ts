import type { FamilyTripDocument } from "@shared/records/family-travel";

/** What the tabs of a trip's editor work with. */
export interface TripTabProps {
  trip: FamilyTripDocument;
  readOnly: boolean;
  edit(change: (trip: FamilyTripDocument) => FamilyTripDocument): void;
}
