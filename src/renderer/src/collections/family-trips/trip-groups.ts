import type { FamilyTripList } from "@shared/records/family-trip-replies";

type TripRow = FamilyTripList["rows"][number];

/** `today` is a day in UTC, like the days of the trips. */
export function groupTrips(rows: TripRow[], today: string) {
  return [
    { label: "familyTravel.upcoming", trips: rows.filter(({ endDate }) => endDate && endDate >= today) },
    { label: "familyTravel.ideas", trips: rows.filter(({ endDate }) => !endDate) },
    { label: "familyTravel.past", trips: rows.filter(({ endDate }) => endDate && endDate < today) },
  ] as const;
}
