import { accepts, boundedList, boundedText, mapOf, modelKey, requestId as rowKey } from "@shared/util/shapes";
import * as z from "zod/mini";

const MAX_STEPS = 8;
const MAX_ROWS = 100;
const MAX_INSTALLMENTS = 12;
const MAX_LEGS = 30;
const MAX_JSON_LENGTH = 80_000;

/** The steps of a creation flow that have an editor of their own. */
export const tripHandlers = ["trip-route", "trip-fees", "trip-people", "trip-itinerary"] as const;

export type TripHandler = (typeof tripHandlers)[number];

// Amounts and dates too are what the user typed: the service judges their sense.
const text = boundedText(10_000);

const routeLeg = z.strictObject({ key: rowKey, destinationId: text, start: text, end: text, notes: text });

const fee = z.strictObject({
  key: rowKey,
  description: text,
  kind: text,
  basis: z.enum(["fixed", "hourly"]),
  amount: text,
  rate: text,
  useDefault: z.boolean(),
  estimatedHours: text,
  notes: text,
  installments: boundedList(
    z.strictObject({ key: rowKey, label: text, amount: text, due: text }),
    MAX_INSTALLMENTS,
  ),
});

const person = z.strictObject({
  key: rowKey,
  /** Null for a person without a record yet. */
  existingId: z.nullable(text),
  name: text,
  email: text,
  phone: text,
  role: text,
  involvement: text,
  start: text,
  end: text,
  notes: text,
  scope: z.enum(["all", "selected"]),
  /** The keys of the route legs that the person takes part in. */
  legs: boundedList(rowKey, MAX_LEGS),
  addToClient: z.boolean(),
  clientRole: text,
  clientId: text,
});

const itineraryItem = z.strictObject({
  key: rowKey,
  name: text,
  kind: text,
  leg: text,
  date: text,
  time: text,
});

export type RouteLegRow = z.infer<typeof routeLeg>;
export type FeeRow = z.infer<typeof fee>;
export type PersonRow = z.infer<typeof person>;
export type ItineraryRow = z.infer<typeof itineraryItem>;

// Each has a member that the others refuse, so a row passes as one kind at most.
const operationRow = z.union([routeLeg, fee, person, itineraryItem]);

export type OperationRow = z.infer<typeof operationRow>;

export const validOperationRow = accepts(operationRow);

const tripOperations = mapOf(boundedList(operationRow, MAX_ROWS), { key: modelKey, max: MAX_STEPS });

/** The rows of each such step, by the step's id. */
export type TripOperations = z.infer<typeof tripOperations>;

export const validTripOperations = accepts(tripOperations, MAX_JSON_LENGTH);
