import { accepts, boundedList, boundedText, mapOf, modelKey, requestId as rowKey } from "@shared/util/shapes";
import * as z from "zod/mini";

export const MAX_STEPS = 8;
const MAX_ROWS = 100;
export const MAX_INSTALLMENTS = 12;
export const MAX_ROUTE_LEGS = 30;
export const MAX_ROW_TEXT_LENGTH = 10_000;
const MAX_JSON_LENGTH = 80_000;

/** The steps of a creation flow that have an editor of their own. */
export const tripHandlers = ["trip-route", "trip-fees", "trip-people", "trip-itinerary"] as const;

export type TripHandler = (typeof tripHandlers)[number];

// Amounts and dates too are what the user typed: the service judges their sense.
const text = boundedText(MAX_ROW_TEXT_LENGTH);

const routeLeg = z.strictObject({ key: rowKey, destinationId: text, start: text, end: text, notes: text });

const installment = z.strictObject({ key: rowKey, label: text, amount: text, due: text });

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
  installments: boundedList(installment, MAX_INSTALLMENTS),
});

const feePreset = z.object({
  id: text,
  label: text,
  description: z.optional(text),
  kind: z.optional(text),
  basis: z.optional(z.enum(["fixed", "hourly"])),
  amount: z.optional(text),
  rate: z.optional(text),
  notes: z.optional(text),
  /** The percentages that a fixed fee is collected in. */
  allocations: z.optional(boundedList(z.number(), MAX_INSTALLMENTS)),
});

/** A fee that a company often charges. */
export type FeePreset = z.infer<typeof feePreset>;

export const validFeePreset = accepts(feePreset);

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
  legs: boundedList(rowKey, MAX_ROUTE_LEGS),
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
export type FeeInstallment = z.infer<typeof installment>;
export type FeeRow = z.infer<typeof fee>;
export type PersonRow = z.infer<typeof person>;
export type ItineraryRow = z.infer<typeof itineraryItem>;

// Each has a member that the others refuse, so a row passes as one kind at most.
const operationRow = z.union([routeLeg, fee, person, itineraryItem]);

export type OperationRow = z.infer<typeof operationRow>;

interface RowTypes {
  "trip-route": RouteLegRow;
  "trip-fees": FeeRow;
  "trip-people": PersonRow;
  "trip-itinerary": ItineraryRow;
}

const handlerOf = (row: OperationRow): TripHandler => {
  if ("destinationId" in row) return "trip-route";
  if ("basis" in row) return "trip-fees";
  return "scope" in row ? "trip-people" : "trip-itinerary";
};

/** The rows that the handler can read: a flow may have changed since a draft was filled in. */
export function rowsFor<Handler extends TripHandler>(
  handler: Handler,
  rows: OperationRow[] = [],
): RowTypes[Handler][] {
  return rows.filter((row): row is RowTypes[Handler] => handlerOf(row) === handler);
}

const tripOperations = mapOf(boundedList(operationRow, MAX_ROWS), { key: modelKey, max: MAX_STEPS });

/** The rows of each such step, by the step's id. */
export type TripStepRows = z.infer<typeof tripOperations>;

export const validTripOperations = accepts(tripOperations, MAX_JSON_LENGTH);

export function emptyLeg(): RouteLegRow {
  return { key: crypto.randomUUID(), destinationId: "", start: "", end: "", notes: "" };
}

/** Whether the trip has had another client since the person was added. */
export const isOfOtherClient = (person: PersonRow, clientId: string) =>
  person.clientId !== "" && person.clientId !== clientId;

/** The cents of an amount written as "1250.5"; null for anything that isn't one. */
export function moneyCents(value: unknown): number | null {
  const [amount, whole, fraction = ""] = /^(0|[1-9]\d{0,10})(?:\.(\d{1,2}))?$/.exec(String(value)) ?? [];
  return amount === undefined ? null : Number(whole) * 100 + Number(fraction.padEnd(2, "0"));
}

const moneyText = (cents: number) => (cents / 100).toFixed(2);

/** All shares but the last are given; the last takes the rest, so that no cent is lost. */
function withRest(cents: number, shares: number[]): string[] {
  return [...shares, cents - shares.reduce((sum, share) => sum + share, 0)].map(moneyText);
}

/** Shares of so many percent each. They are empty when there is no amount, or the percentages aren't all of it. */
export function splitAmount(amount: string, allocations: number[]): string[] {
  const cents = moneyCents(amount);
  const total = allocations.reduce((sum, percentage) => sum + percentage, 0);
  if (cents === null || total !== 100) return allocations.map(() => "");
  // Multiplied first: 29 percent as a fraction is a little less than 0.29, which would cost a cent.
  const shares = allocations.map((percentage) => Math.floor((cents * percentage) / 100));
  return withRest(cents, shares.slice(0, -1));
}

export function splitEqually(cents: number, count: number): string[] {
  return withRest(cents, new Array<number>(count - 1).fill(Math.floor(cents / count)));
}

/** The installments after a change. One that was called by its place is called by the new one. */
export const renumbered = (
  before: FeeInstallment[],
  after: FeeInstallment[],
  nameOf: (number: number) => string,
): FeeInstallment[] =>
  after.map((each, place) =>
    each.label === nameOf(before.findIndex(({ key }) => key === each.key) + 1)
      ? { ...each, label: nameOf(place + 1) }
      : each,
  );

/** The only installment follows the amount; a longer schedule is the user's own. */
export function withAmount({ installments }: FeeRow, amount: string): Partial<FeeRow> {
  const [only, ...more] = installments;
  return only && more.length === 0 ? { amount, installments: [{ ...only, amount }] } : { amount };
}
