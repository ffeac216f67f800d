/*
 * Turns time entries into one agency fee charge. The preview is computed again from the current
 * rows, and its digest must match the one sent with the request before anything is written. The
 * charge is then added and the entries are marked with its id.
 */
import { sha256 } from "@main/util/digest";
import { billingReviewText, timeBillingPreview } from "@shared/travel/time-billing";
import { z } from "zod";
import { addRow, changeRow, findRow } from "../records/records";
import { insist, insistCurrent, insistFound } from "../refusal";
import type { Workspace } from "../service";
import { flatten } from "./scope";
import { accept } from "./shapes";

const text = z.string().min(1);

const billing = z.strictObject({
  entry_ids: z.array(text).min(1),
  rounding_minutes: z.int(),
  review_digest: z.string().regex(/^[0-9a-f]{64}$/),
  description: text,
  payer: text,
  payee: text,
  source: text,
});

/** Turns reviewed hours into a charge: exactly those that the reviewer saw, at the amounts shown. */
export function billTime(workspace: Workspace, values: Record<string, unknown>): void {
  const { entry_ids, rounding_minutes, review_digest, description, ...terms } = accept(billing, values);
  const rows = entry_ids.map((id) => insistFound(findRow(workspace, "time_entry", id)));
  const preview = timeBillingPreview(
    rows.map((row) => flatten(workspace, row)),
    rounding_minutes,
  );
  insist(preview, "not_billable");
  // If a row or the rounding changed so that the review text differs, the digest no longer matches
  // and nothing is billed.
  insistCurrent(review_digest === sha256(billingReviewText(preview, rounding_minutes)));
  // entry_ids holds at least one id, so the first row exists; its trip and client are used for the
  // whole charge.
  const { trip_id, client_id } = rows[0]!.values;
  const charge = addRow(workspace, "money_obligation", {
    name: description,
    trip_id: trip_id!,
    client_id: client_id!,
    category: "agency_fee",
    booking_id: null,
    fee_id: null,
    commission_id: null,
    amount_minor: preview.total,
    currency: preview.currency,
    route: "direct",
    ...terms,
  });
  // This comes after the charge is added because its id is needed. The "billed" status also closes
  // the entries to changes through saveTime.
  for (const row of rows) changeRow(workspace, row, { status: "billed", billing_obligation_id: charge.id });
}
