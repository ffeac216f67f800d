/*
 * Records what a client's account needs: card references, billing contacts, adjustments and
 * budgets. Each action passes the values through accept with a strict shape, looks up the rows
 * they refer to where there are any, and only then writes.
 */
import { z } from "zod";
import { addRow, changeRow, findRow } from "../records/records";
import { insist, insistFound } from "../refusal";
import type { Workspace } from "../service";
import { accept, currency, id, text, type Values } from "./shapes";

/**
 * Strict, so a field beyond these, such as a full card number, doesn't fit. The last four digits
 * are text, which keeps the zeros of "0042".
 */
const card = z.strictObject({
  name: text,
  cardholder: text,
  brand: text,
  last_four: z.string().regex(/^\d{4}$/),
  provider: text,
  authorization_source: text,
  provider_reference: z.string(),
  expiry_month: z.int().min(1).max(12).nullable(),
  expiry_year: z.int().min(2000).max(2200).nullable(),
  client_id: id,
});

/** Where a client's card is kept; the card itself never comes here. */
export function savePaymentReference(workspace: Workspace, values: Values): void {
  const reference = accept(card, values);
  insist(findRow(workspace, "client", reference.client_id));
  addRow(workspace, "payment_reference", { ...reference, archived: false, verified_at: null });
}

const contact = z.strictObject({ client_id: id, name: text, email: z.string(), source: text });

export function saveBillingContact(workspace: Workspace, values: Values): void {
  const { client_id, name, email, source } = accept(contact, values);
  // An empty email is stored as null.
  const client = insistFound(findRow(workspace, "client", client_id));
  changeRow(workspace, client, {
    billing_contact: name,
    billing_email: email || null,
    billing_reference: source,
  });
}

/**
 * The amount may be negative or zero, unlike that of a budget.
 */
const adjustment = z.strictObject({
  reason: text,
  source: text,
  date: z.iso.date(),
  amount_minor: z.int(),
  currency,
  obligation_id: id,
  invoice_id: id.optional(),
});

/** A correction stands beside what it corrects. */
export function recordAdjustment(workspace: Workspace, values: Values): void {
  const record = accept(adjustment, values);
  const charge = insistFound(findRow(workspace, "money_obligation", record.obligation_id));
  // Amounts are in minor units of one currency, so they compare only when the currencies match.
  // The charge itself stays as it is.
  insist(charge.values.currency === record.currency);
  insist(!record.invoice_id || findRow(workspace, "invoice", record.invoice_id));
  addRow(workspace, "money_adjustment", { ...record, invoice_id: record.invoice_id ?? null });
}

const budget = z.strictObject({
  name: text,
  category: text,
  leg_id: id.nullable(),
  amount_minor: z.int().positive(),
  currency,
  assumption: z.string(),
});

/**
 * The trip comes from the caller, because the strict shape has no place for a trip_id.
 */
export function setBudget(workspace: Workspace, values: Values, tripId: string | null): void {
  addRow(workspace, "trip_budget", { ...accept(budget, values), trip_id: tripId });
}
