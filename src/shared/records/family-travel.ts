/*
 * Describes the plan of a trip, the commands that change trips and people, and the receipt that
 * answers a command. A plan travels whole inside the commands that create a trip or replace its
 * draft; the other trip commands name the trip and the revision they expect. A receipt counts only
 * when it carries the id of the request that was sent and belongs to the same workspace.
 */
import { accepts, areDistinct, boundedList, boundedText, filledText, wholeFrom } from "@shared/util/shapes";
import * as z from "zod/mini";
import { receiptFields } from "./family-commands";
import { familyKey, familyReference, isOfWorkspace } from "./family-records";
import type { ZolWorkspace } from "./record-reference";

/** Of a title or a destination. */
export const MAX_TRIP_TEXT_LENGTH = 300;
const MAX_NOTES_LENGTH = 4_000;
export const MAX_PERSON_NAME_LENGTH = 160;
const MAX_ROWS = 100;
const MAX_DAYS = 366;

/**
 * The fixed width with the year first lets `hasValidDates` and others compare days as plain text.
 */
const day = z.nullable(z.string().check(z.regex(/^\d{4}-\d{2}-\d{2}$/)));

export const TRIP_STATUSES = [
  "idea",
  "planning",
  "booked",
  "traveling",
  "completed",
  "cancelled",
  "refunded",
] as const;

export const ATTENDANCES = ["invited", "tentative", "confirmed", "not_attending"] as const;

interface TripDates {
  startDate: string | null;
  endDate: string | null;
}

/** Both dates in their order, or none. */
export const hasValidDates = ({ startDate, endDate }: TripDates): boolean =>
  startDate === null || endDate === null ? startDate === endDate : startDate <= endDate;

const item = z.object({
  id: familyKey,
  title: filledText(MAX_TRIP_TEXT_LENGTH),
  time: z.optional(z.string()),
  notes: z.optional(boundedText(MAX_NOTES_LENGTH)),
});

/**
 * Beyond the shape, four rules hold for the whole plan: the dates are in order or both null, a
 * person travels once, a day number occurs once, and an item id occurs once in the entire trip.
 * The same item id under day 1 and day 3 therefore fails. Day numbers may leave gaps, as with 1
 * and 3.
 */
export const familyTripDocument = z
  .object({
    title: filledText(MAX_TRIP_TEXT_LENGTH),
    status: z.enum(TRIP_STATUSES),
    destination: z.nullable(boundedText(MAX_TRIP_TEXT_LENGTH)),
    startDate: day,
    endDate: day,
    travelers: boundedList(
      z.object({
        personId: familyKey,
        role: z.enum(["traveler", "organizer", "guest"]),
        attendance: z.enum(ATTENDANCES),
      }),
      MAX_ROWS,
    ),
    days: boundedList(
      z.object({
        day: wholeFrom(1).check(z.maximum(MAX_DAYS)),
        items: boundedList(item, MAX_ROWS),
      }),
      MAX_DAYS,
    ),
  })
  .check(
    z.refine(hasValidDates),
    z.refine(({ travelers }) => areDistinct(travelers.map(({ personId }) => personId))),
    z.refine(({ days }) => areDistinct(days.map(({ day }) => day))),
    z.refine(({ days }) => areDistinct(days.flatMap(({ items }) => items.map(({ id }) => id)))),
  );

/** The plan of one trip of the household. */
export type FamilyTripDocument = z.infer<typeof familyTripDocument>;

const envelope = { format: z.literal("family-command/1"), requestId: familyKey };
/**
 * Nothing exists before a create command, so the expected revision can only be 0 and there is no
 * `tripId`.
 */
const created = { ...envelope, expectedRevision: z.literal(0) };
/**
 * Names the revision that the sender last saw. It starts at 1, so a trip with revision 0, such as
 * one made by `tripFromImport`, can't be the target of these commands.
 */
const existing = { ...envelope, expectedRevision: wholeFrom(1), tripId: familyKey };

/**
 * `type` picks the variant, and with it whether a document, a person or just a trip id is
 * required.
 */
const familyTripCommand = z.discriminatedUnion("type", [
  z.object({
    ...created,
    type: z.literal("travel.person.create"),
    person: z.object({ displayName: filledText(MAX_PERSON_NAME_LENGTH) }),
  }),
  z.object({ ...created, type: z.literal("travel.trip.create"), document: familyTripDocument }),
  z.object({ ...existing, type: z.literal("travel.trip.draft.replace"), document: familyTripDocument }),
  z.object({ ...existing, type: z.literal("travel.trip.plan.accept") }),
  z.object({ ...existing, type: z.literal("travel.trip.archive") }),
  z.object({ ...existing, type: z.literal("travel.trip.restore") }),
]);

export type FamilyTripCommand = z.infer<typeof familyTripCommand>;

export const validFamilyTripCommand = accepts(familyTripCommand);

/**
 * `entity` has to follow the spread of the reference's shape, since the later key wins; before it,
 * every family kind would be accepted.
 */
const travelReceipt = z.object({
  ...receiptFields,
  commandType: z.string().check(z.startsWith("travel.")),
  reference: z.object({
    ...familyReference.shape,
    entity: z.enum(["personal_trip", "family_person"]),
  }),
});

export type FamilyTravelReceipt = z.infer<typeof travelReceipt>;

/**
 * A well-formed receipt isn't enough: it must also answer this very request, in this workspace. A
 * receipt for an earlier command fails on `requestId`, even if it names the same trip.
 */
export function validTravelReceipt(
  value: unknown,
  requestId: string,
  workspace: ZolWorkspace,
): value is FamilyTravelReceipt {
  const { data } = travelReceipt.safeParse(value);
  return data !== undefined && data.requestId === requestId && isOfWorkspace(data.reference, workspace);
}
