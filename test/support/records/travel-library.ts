/*
 * Builds what a travel library answers in tests: a profile, a search result and the knowledge of
 * destinations. One museum runs through them under the id m-1, and the two answers share the same
 * freshness state.
 */
import type { DestinationKnowledge } from "@shared/records/destinations";
import type { LibraryKnowledge, LibraryProfile } from "@shared/records/travel-library";

/**
 * The const on kind keeps the literal type venue, which would otherwise widen to string before the
 * object is spread into a typed one.
 */
const museum = { id: "m-1", name: "Tile museum", kind: "venue" as const };
const checked = { state: "fresh" as const, checkedAt: 5, nextCheckAt: null };

export function libraryProfile(fields: Partial<LibraryProfile> = {}): LibraryProfile {
  return {
    ...museum,
    summary: "Five centuries of tiles",
    category: "museum",
    website: null,
    sourceUrl: null,
    updatedAt: null,
    planningDestinations: [{ id: "lisbon", name: "Lisbon" }],
    coordinates: { latitude: 38.7, longitude: -9.1 },
    supplier: { id: "s-1", name: "City guides", kind: "supplier" },
    venue: null,
    facts: {
      duration: "2 h",
      pace: "",
      mobility: "",
      seasonality: "",
      amenities: "",
      bestFor: "",
      avoidFor: "",
    },
    relationship: { contact: "", terms: "", rating: "", notes: "", since: "", owner: "" },
    usage: { total: 1, trips: [{ id: "trip-1", name: "Lisbon", status: "booked" }] },
    ...fields,
  };
}

/** The answer to a search for " museum " among the venues after "m-0". */
export function libraryKnowledge(content: Partial<LibraryKnowledge["content"]> = {}): LibraryKnowledge {
  // Overrides reach the content only; the state and the check times stay. nextCursor repeats the
  // id of the last entry, m-1, so a test that passes other entries may have to pass it too.
  return {
    ...checked,
    content: {
      sourceId: "library",
      sourceWorkspaceId: "shared",
      kind: "venue",
      search: "museum",
      after: "m-0",
      entries: [{ ...museum, summary: "", category: "" }],
      total: 1,
      nextCursor: "m-1",
      profile: null,
      ...content,
    },
  };
}

export function destinationKnowledge(): DestinationKnowledge {
  // Its kind is museum, where the search result says venue, so the shared object does not fit
  // here.
  const entry = { id: "m-1", name: "Tile museum", summary: "", kind: "museum", url: null, updatedAt: null };
  return {
    ...checked,
    content: {
      sourceId: "library",
      sourceWorkspaceId: "shared",
      totals: { destinations: 0, venues: 1, experiences: 0 },
      destinations: [],
      venues: [entry],
      experiences: [],
    },
  };
}
