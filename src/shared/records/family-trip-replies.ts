/*
 * Checks the replies about trips: the list, the people, the accepted versions and the detail of
 * one trip. Plans inside them are held to the same `familyTripDocument` as the plans that are
 * sent. The detail comes in two forms, planned and imported, and `tripFromImport` turns the second
 * into the first so that a reader has one type to handle.
 */
import { accepts, boundedList, unchecked, wholeFrom } from "@shared/util/shapes";
import * as z from "zod/mini";
import { familyKey, familyReference } from "./family-records";
import { familyTripDocument } from "./family-travel";

const MAX_ROWS = 100;
const MAX_PEOPLE = 1_000;

const optionalText = z.nullable(z.string());

/**
 * The later `entity` replaces the wider one of the spread shape, so a reference to another kind of
 * record fails the list.
 */
const tripReference = z.object({ ...familyReference.shape, entity: z.literal("personal_trip") });

/**
 * `unchecked` gets just a type argument, which is gone at run time, so it can't tell a title that
 * is a number from a text. Code that relies on such a field has the word of the sender for it. The
 * references and the number of rows are tested.
 */
const tripList = z.object({
  format: z.literal("family-travel-list/1"),
  authorityId: z.string(),
  workspaceId: z.string(),
  rows: boundedList(
    z.object({
      reference: tripReference,
      title: unchecked<string>(),
      destination: unchecked<string | null>(),
      startDate: unchecked<string | null>(),
      endDate: unchecked<string | null>(),
      hasDraft: unchecked<boolean>(),
      acceptedVersion: unchecked<number | null>(),
    }),
    MAX_ROWS,
  ),
});

export type FamilyTripList = z.infer<typeof tripList>;

export const validFamilyTripList = accepts(tripList);

const people = z.object({
  format: z.literal("family-travel-people/1"),
  workspaceId: z.string(),
  rows: boundedList(
    z.object({ id: familyKey, displayName: z.string(), archived: unchecked<boolean>() }),
    MAX_PEOPLE,
  ),
});

export type FamilyTravelPeople = z.infer<typeof people>;

export const validFamilyTravelPeople = accepts(people);

/**
 * Each document is tested in full, so a single plan that breaks a rule, such as a repeated day
 * number, refuses the whole list of versions.
 */
const versions = z.object({
  format: z.literal("family-travel-versions/1"),
  workspaceId: z.string(),
  tripId: z.string(),
  rows: boundedList(z.object({ version: unchecked<number>(), document: familyTripDocument }), MAX_ROWS),
});

export type FamilyTripVersions = z.infer<typeof versions>;

export const validFamilyTripVersions = accepts(versions);

/**
 * Both forms of the detail carry the same `format`, so it can't tell them apart; `draft` and
 * `activePlan` do.
 */
const envelope = {
  format: z.literal("family-travel-trip/1"),
  authorityId: z.string(),
  workspaceId: z.string(),
};

const counts = z.object({
  travelers: wholeFrom(0),
  bookings: wholeFrom(0),
  itineraryItems: wholeFrom(0),
  packingLists: wholeFrom(0),
  requirements: wholeFrom(0),
});

/**
 * `draft` and `activePlan` may be null but not missing. A reply without them is no planned trip,
 * and `importedTrip` is the schema that takes it.
 */
const tripDetail = z.object({
  ...envelope,
  trip: z.object({
    reference: familyReference,
    title: unchecked<string>(),
    status: unchecked<string>(),
    destination: unchecked<string | null>(),
    startDate: unchecked<string | null>(),
    endDate: unchecked<string | null>(),
    revision: unchecked<number>(),
    archived: unchecked<boolean>(),
    acceptedVersion: unchecked<number | null>(),
    hasDraft: unchecked<boolean>(),
    source: unchecked<unknown>(),
  }),
  draft: z.nullable(familyTripDocument),
  activePlan: z.nullable(familyTripDocument),
  componentVersion: unchecked<unknown>(),
  versions: unchecked<unknown[]>(),
  coverage: unchecked<Record<"bookings" | "packing" | "requirements", string>>(),
  sourceSummary: unchecked<{ counts: z.infer<typeof counts> }>(),
});

/** One trip with its working draft and its accepted plan. */
export type FamilyTripDetail = z.infer<typeof tripDetail>;

export const validFamilyTripDetail = accepts(tripDetail);

/** A trip that is only known from an imported source, which has no plan. */
const importedTrip = z.object({
  ...envelope,
  trip: z.object({
    reference: familyReference,
    title: z.string(),
    status: z.string(),
    destination: optionalText,
    startDate: optionalText,
    endDate: optionalText,
  }),
  counts,
  draft: z.optional(z.undefined()),
  activePlan: z.optional(z.undefined()),
});

/**
 * Holds when `draft` and `activePlan` are absent, so a reply that passes here fails
 * `validFamilyTripDetail`, and the other way round. The order in which the two are tried makes no
 * difference.
 */
export const validImportedTrip = accepts(importedTrip);

/** An imported trip in the form that a planned one has. */
export function tripFromImport(imported: z.infer<typeof importedTrip>): FamilyTripDetail {
  // The spreads come first so that the settled values win over the absent ones. Revision 0 marks a
  // trip that was never stored as a plan: the commands on existing trips want at least 1. The
  // coverage is "unknown" for each part because an import brings counts and no word on how
  // complete they are; the counts move on into `sourceSummary`.
  return {
    ...imported,
    trip: { ...imported.trip, revision: 0, archived: false, acceptedVersion: null, hasDraft: false },
    draft: null,
    activePlan: null,
    versions: [],
    coverage: { bookings: "unknown", packing: "unknown", requirements: "unknown" },
    sourceSummary: { counts: imported.counts },
  };
}
