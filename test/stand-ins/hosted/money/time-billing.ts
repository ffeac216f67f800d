import { sha256 } from "@main/util/digest";
import { z } from "zod";
import { addRow, changeRow, findRow, type Row } from "../records/records";
import { insist, insistCurrent, insistFound } from "../refusal";
import type { Workspace } from "../service";
import { accept } from "./shapes";

const text = z.string().min(1);

const billing = z.strictObject({
  entry_ids: z.array(text).min(1),
  rounding_minutes: z.int().min(1).max(60),
  review_digest: z.string().regex(/^[0-9a-f]{64}$/),
  description: text,
  payer: text,
  payee: text,
  source: text,
});

/** One line of the bill, with its members in the order that the reviewer's digest is made of. */
function lineOf({ id, counter, values }: Row, rounding: number) {
  const { status, classification, billing_obligation_id, trip_id, client_id, currency } = values;
  const [seconds, rate] = [Number(values.duration_seconds), Number(values.rate_minor)];
  const isOpen = status === "logged" && classification === "hourly_billable" && !billing_obligation_id;
  insist(isOpen && seconds > 0 && values.rate_minor !== null && trip_id && currency, "not_billable");
  const minutes = Math.ceil(seconds / (rounding * 60)) * rounding;
  return {
    id,
    revision: counter,
    trip_id: String(trip_id),
    client_id: String(client_id),
    raw_seconds: seconds,
    billing_minutes: minutes,
    rate_minor: rate,
    currency: String(currency),
    amount_minor: Math.floor((minutes * rate + 30) / 60),
  };
}

/** Turns reviewed hours into a charge: exactly those that the reviewer saw, at the amounts shown. */
export function billTime(workspace: Workspace, values: Record<string, unknown>): void {
  const {
    entry_ids,
    rounding_minutes: rounding,
    review_digest,
    description,
    ...terms
  } = accept(billing, values);
  const rows = entry_ids.map((id) => insistFound(findRow(workspace, "time_entry", id)));
  const entries = rows.map((row) => lineOf(row, rounding));
  const [first] = entries;
  insist(
    entries.every((line) => line.trip_id === first!.trip_id && line.currency === first!.currency),
    "mixed_entries",
  );
  insistCurrent(review_digest === sha256(JSON.stringify({ entries, rounding })));
  const charge = addRow(workspace, "money_obligation", {
    name: description,
    trip_id: first!.trip_id,
    client_id: first!.client_id,
    category: "agency_fee",
    booking_id: null,
    fee_id: null,
    commission_id: null,
    amount_minor: entries.reduce((total, { amount_minor }) => total + amount_minor, 0),
    currency: first!.currency,
    route: "direct",
    ...terms,
  });
  for (const row of rows) changeRow(workspace, row, { status: "billed", billing_obligation_id: charge.id });
}
