/*
 * Checks a drafted change to a trip's plan and turns it into an operation. The action selects one
 * of three strict shapes, which share the request and revision fields and the reason and working
 * days. tripPlanCommand runs that check itself, so callers can hand it unknown input but must
 * expect it to throw.
 */
import { isClockTime } from "@shared/util/calendar-day";
import { accepts, filledText, requestId } from "@shared/util/shapes";
import * as z from "zod/mini";
import { referenceOf } from "./record-reference";
import { longText, plannedLibraryItem } from "./trip-item-planning";
import type { OperationInput } from "./zol-operations";

const MAX_JSON_LENGTH = 30_000;

/** A day of the calendar, unlike 2025-02-30. */
const day = z.iso.date();
const clockTime = z.string().check(z.refine(isClockTime));
const itemId = filledText(200);

/** Why, and when the advisor works on it. */
const work = { reason: filledText(2_000), workStart: z.nullable(day), workEnd: z.nullable(day) };

/**
 * Comparing text works because ISO dates have a fixed width with the year first: "2025-03-09"
 * sorts before "2025-03-10". Equal days pass, and so does a range with an open end.
 */
const endsAfterStart = z.refine<{ workStart: string | null; workEnd: string | null }>(
  ({ workStart, workEnd }) => workStart === null || workEnd === null || workStart <= workEnd,
);

/**
 * The revision stays text, since 30 digits are more than a number holds exactly.
 */
const draftParts = {
  requestId,
  modelDigest: filledText(500),
  /** Of the trip's state that the change is based on. */
  revision: z.string().check(z.regex(/^[0-9]{1,30}$/)),
  reference: referenceOf("trip"),
};

const tripPlanDraft = z.discriminatedUnion("action", [
  z.strictObject({
    ...draftParts,
    action: z.literal("propose"),
    values: z.strictObject({ ...work, itemId, date: day, time: clockTime }).check(endsAfterStart),
  }),
  z.strictObject({
    ...draftParts,
    action: z.literal("add-item"),
    values: z
      .strictObject({
        ...work,
        itemId: z.optional(itemId),
        date: z.nullable(day),
        time: z.nullable(clockTime),
        name: filledText(200),
        kind: filledText(100),
        legId: z.nullish(filledText(200)),
        notes: z.optional(longText),
        description: z.optional(longText),
        endDate: z.nullish(day),
        library: z.optional(plannedLibraryItem),
      })
      .check(endsAfterStart),
  }),
  z.strictObject({
    ...draftParts,
    action: z.literal("remove-item"),
    values: z.strictObject({ ...work, itemId }).check(endsAfterStart),
  }),
]);

export const validTripPlanDraft = accepts(tripPlanDraft, MAX_JSON_LENGTH);

/** The operation that puts the draft before the user; it changes no approved plan. */
export function tripPlanCommand(draft: unknown): OperationInput {
  if (!validTripPlanDraft(draft)) throw new Error("invalid");
  // The deep copy keeps later edits to the draft out of the operation. The strict shapes refuse a
  // draft with a kind of its own, so this adds the field and replaces nothing.
  return { ...structuredClone(draft), kind: "trip" };
}
