import type { FlatRow } from "@shared/records/travel-operations";
import { travelNumber, travelText } from "./travel-values";

/** A `time_entry` row: its time in `duration_seconds`, or in an older row's `minutes`. */
export type TimeEntry = FlatRow;

const LONGEST_ROUNDING = 60;

/** Null for an entry without any time. */
export function entrySeconds(entry: TimeEntry): number | null {
  const minutes = travelNumber(entry, "minutes");
  return travelNumber(entry, "duration_seconds") ?? (minutes === null ? null : minutes * 60);
}

/** The share of an hourly rate, half a unit rounded up. The product can outgrow what a number holds exactly. */
const amountFor = (minutes: number, rate: number) => Number((BigInt(minutes) * BigInt(rate) + 30n) / 60n);

/** One line of a bill. The reviewer's digest covers its members in this order. */
function billingLine(entry: TimeEntry, rounding: number) {
  const seconds = entrySeconds(entry) ?? 0;
  const rate = travelNumber(entry, "rate_minor");
  const isBillable =
    entry.status === "logged" &&
    !travelText(entry, "billing_obligation_id") &&
    entry.classification === "hourly_billable" &&
    travelText(entry, "currency") &&
    travelText(entry, "trip_id") &&
    seconds > 0;
  if (!isBillable || rate === null || !Number.isSafeInteger(rate)) return null;
  const minutes = Math.ceil(seconds / (rounding * 60)) * rounding;
  return {
    id: entry.id,
    revision: entry.revision,
    trip_id: String(entry.trip_id),
    client_id: String(entry.client_id),
    raw_seconds: seconds,
    billing_minutes: minutes,
    rate_minor: rate,
    currency: String(entry.currency),
    amount_minor: amountFor(minutes, rate),
  };
}

/** What the entries come to when they are billed together; null when they can't be. */
export function timeBillingPreview(rows: TimeEntry[], rounding: number) {
  if (!Number.isInteger(rounding) || rounding < 1 || rounding > LONGEST_ROUNDING) return null;
  const entries = rows.flatMap((row) => billingLine(row, rounding) ?? []);
  const [first] = entries;
  if (!first || entries.length < rows.length) return null;
  const isOneBill = entries.every(
    (each) =>
      each.client_id === first.client_id &&
      each.trip_id === first.trip_id &&
      each.currency === first.currency,
  );
  if (!isOneBill) return null;
  const total = entries.reduce((sum, { amount_minor }) => sum + amount_minor, 0);
  return { entries, total, currency: first.currency };
}

export type TimeBillingPreview = NonNullable<ReturnType<typeof timeBillingPreview>>;

/** The text whose digest tells the service what was reviewed. */
export const billingReviewText = ({ entries }: TimeBillingPreview, rounding: number): string =>
  JSON.stringify({ entries, rounding });

/** What the recorded effort cost the agency, by currency; null as soon as one entry's cost isn't known. */
export function internalCosts(entries: TimeEntry[]): Map<string, number> | null {
  const corrected = new Set(entries.map((each) => each.correction_of));
  const costs = new Map<string, number>();
  for (const entry of entries) {
    if (corrected.has(entry.id)) continue;
    const rate = travelNumber(entry, "internal_rate_minor");
    const currency = travelText(entry, "currency");
    if (rate === null || !currency) return null;
    const cost = Math.round(((entrySeconds(entry) ?? 0) * rate) / 3600);
    costs.set(currency, (costs.get(currency) ?? 0) + cost);
  }
  return costs;
}
