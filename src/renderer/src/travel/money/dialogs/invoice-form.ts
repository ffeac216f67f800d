import type {
  FlatRow,
  MoneyInvoice,
  MoneyObligation,
  TravelOperations,
} from "@shared/records/travel-operations";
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

/** What of a charge is on no invoice yet, as it would be typed. */
const openPart = ({ total_minor, currency }: MoneyObligation, invoicedMinor = 0): string =>
  String(fromMinor(Math.max(0, total_minor - invoicedMinor), currency));

/** The charges, each with where it is billed already. */
export function billedCharges(
  charges: MoneyObligation[],
  { records, money }: Pick<TravelOperations, "records" | "money">,
) {
  const corrections = records.money_adjustment?.filter(({ invoice_id }) => invoice_id) ?? [];
  const billed = [...(records.money_invoice_line ?? []), ...corrections];
  return charges.map((charge) => ({
    charge,
    invoiced: invoicedPart(charge, billed, money.invoices),
  }));
}

/** The ticked charges as they would be billed by themselves: somebody else may have billed a part meanwhile. */
export const openLines = (lines: InvoiceLine[], operations: TravelOperations): InvoiceLine[] =>
  lines.map((line) => {
    const charge = operations.money.obligations.find(({ id }) => id === line.obligation_id);
    const [billed] = billedCharges(charge ? [charge] : [], operations);
    return billed ? { ...line, amount: openPart(billed.charge, billed.invoiced.minor) } : line;
  });

/**
 * Whom an invoice can be for. Charges stay with a trip's former client, who is known here only as their payer: a relative
 * may have paid for one of them, so all payers are named.
 */
export function invoiceClients({ records, money }: Pick<TravelOperations, "records" | "money">): FlatRow[] {
  const clients = records.client ?? [];
  const payers = new Map<string, Set<string>>();
  for (const charge of money.obligations) {
    const [id, name] = [travelText(charge, "client_id"), travelText(charge, "payer")];
    const isKnown = clients.some((client) => client.id === id || client.name === name);
    if (id && !isKnown && charge.category !== "commission") payers.set(id, new Set(payers.get(id)).add(name));
  }
  return [...clients, ...Array.from(payers, ([id, names]) => ({ id, name: [...names].join(", ") }))];
}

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
  return isTicked
    ? [...others, { obligation_id: charge.id, amount: openPart(charge, invoicedMinor) }]
    : others;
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
