/*
 * Makes the fixed list of library items once, when the module is loaded. Five places get four
 * items each, with kind and category chosen by the position of the name, and one place gets 30
 * walks more, which makes 50 items in all.
 */
import type { LibraryKind } from "@shared/records/travel-library";

export interface LibraryItem {
  id: string;
  /** The place that it is found around. */
  place: string;
  kind: LibraryKind;
  name: string;
  category: string;
  summary: string;
}

/** Two venues, an experience and a supplier for each place that the library knows. */
const around = (place: string, names: [venue: string, other: string, experience: string, supplier: string]) =>
  names.map((name, at): LibraryItem => {
    // The position decides, so the order of the names counts: the third name for place-kyoto
    // becomes an experience, a guided walk, with the id library-kyoto-3.
    const kind = (["venue", "venue", "experience", "supplier"] as const)[at]!;
    const category = ["hotel", "restaurant", "guided walk", "local agent"][at]!;
    return {
      id: `library-${place.replace("place-", "")}-${at + 1}`,
      place,
      kind,
      name,
      category,
      summary: `A ${category} that our travelers come back to.`,
    };
  });

/**
 * Ids have to stay unique over the whole list. The walks have "walk" in theirs, which keeps
 * library-cusco-walk-1 apart from library-cusco-1.
 */
export const LIBRARY_ITEMS = [
  ...around("place-japan", ["Hotel Pine", "Noodle House", "Temple Road", "Island Travel Desk"]),
  ...around("place-kyoto", ["Ryokan Hana", "Riverside Kitchen", "Gardens at Dawn", "Old Town Guides"]),
  ...around("place-tokyo", ["Tower Hotel", "Market Counter", "Backstreets by Night", "Harbour Transfers"]),
  ...around("place-naples", ["Villa above the Bay", "Oven and Salt", "Under the Volcano", "Bay Boats"]),
  ...around("place-cusco", ["House of Stone", "Three Potatoes", "Weavers' Morning", "Valley Hosts"]),
  // More than one page of them.
  ...Array.from(
    { length: 30 },
    (_, at): LibraryItem => ({
      id: `library-cusco-walk-${at + 1}`,
      place: "place-cusco",
      kind: "experience",
      name: `Valley walk ${at + 1}`,
      category: "guided walk",
      summary: "Half a day on old paths.",
    }),
  ),
];
