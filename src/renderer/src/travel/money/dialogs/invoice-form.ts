import type { FlatRow, MoneyInvoice, MoneyObligation } from "@shared/records/travel-operations";
import type { ZolModel } from "@shared/records/zol-model";
import { fromMinor, toMinor, travelNumber, travelText } from "@shared/travel/travel-values";

interface InvoiceLine {
  obligation_id: string;
  /** As typed. */
  amount: string;
}

/** An invoice as it is typed. */
export interface InvoiceDraft {
  client_id: string;
  number: string;
  currency: string;
  due_date: string;
  /** In the order in which the charges were ticked. */
  lines: InvoiceLine[];
}

export const openingInvoice = (
  clientId: string,
  legacy: MoneyInvoice | undefined,
  model: ZolModel,
): InvoiceDraft => ({
  client_id: (legacy && travelText(legacy, "client_id")) || clientId,
  number: legacy ? travelText(legacy, "number") : "",
  currency: (legacy && travelText(legacy, "currency")) || model.currency || "USD",
  due_date: "",
  lines: [],
});

/** The charges that can go on the invoice. A commission is never the client's. */
export const invoiceableCharges = (
  obligations: MoneyObligation[],
  { client_id, currency }: InvoiceDraft,
): MoneyObligation[] =>
  obligations.filter(
    (charge) =>
      charge.client_id === client_id && charge.currency === currency && charge.category !== "commission",
  );

/** Where a charge is billed already, and how much of it. */
export function invoicedPart(
  { id }: MoneyObligation,
  billed: FlatRow[],
  invoices: MoneyInvoice[],
): { numbers: string[]; minor: number } {
  const own = billed.filter(({ obligation_id }) => obligation_id === id);
  const on = new Set(own.map(({ invoice_id }) => invoice_id));
  return {
    numbers: invoices.filter((invoice) => on.has(invoice.id)).map((invoice) => travelText(invoice, "number")),
    minor: own.reduce((sum, line) => sum + (travelNumber(line, "amount_minor") ?? 0), 0),
  };
}

/** Ticked, it begins with what is on no invoice yet. A zero can't be saved, so nothing is billed twice unasked. */
export function withCharge(
  { lines }: InvoiceDraft,
  charge: MoneyObligation,
  isTicked: boolean,
  invoicedMinor = 0,
): InvoiceLine[] {
  const others = lines.filter(({ obligation_id }) => obligation_id !== charge.id);
  const open = Math.max(0, charge.total_minor - invoicedMinor);
  const amount = String(fromMinor(open, charge.currency));
  return isTicked ? [...others, { obligation_id: charge.id, amount }] : others;
}

/** Fails for an amount that the currency doesn't have. */
export function invoiceValues(draft: InvoiceDraft, legacy?: MoneyInvoice) {
  const { number, client_id, due_date, currency } = draft;
  const lines = draft.lines.map(({ obligation_id, amount }) => ({
    obligation_id,
    amount_minor: toMinor(amount, currency),
  }));
  return legacy
    ? { invoice_id: legacy.id, currency, lines }
    : { number, client_id, due_date: due_date || null, currency, lines };
}
