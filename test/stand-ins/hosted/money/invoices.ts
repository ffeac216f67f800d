/*
 * Works out invoice balances and carries out the invoice actions: prepare, issue, adopt and
 * reconcile. Balances are computed on reading from lines, adjustments, allocations and the opening
 * balance, with the caller supplying the signed value of each allocation. The ledger_managed flag
 * divides invoices with computed figures from those that have none. A new invoice is managed from
 * the start and goes from draft to sent, while an older one must be adopted before its opening
 * balance can be reconciled.
 */
import type { MoneyInvoice } from "@shared/records/travel-operations";
import { z } from "zod";
import { addRow, changeRow, findRow, membersOf, type Row } from "../records/records";
import { insist, insistFound } from "../refusal";
import { day } from "../seeds/days";
import type { Workspace } from "../service";
import type { Tables } from "./scope";
import { accept, currency, id, text, type Values } from "./shapes";

const lines = z.array(z.strictObject({ obligation_id: id, amount_minor: z.int().positive() })).min(1);

const sumOf = (rows: Row[]) => rows.reduce((total, { values }) => total + Number(values.amount_minor), 0);

/** Draft until it was issued; then what has been paid and the due date decide. */
function statusOf({ values }: Row, paid: number, remaining: number): string {
  // The order matters: a draft stays a draft even when nothing remains, and a paid invoice is not
  // overdue however old its due date. ISO dates compare correctly as strings, and an invoice due
  // on day(0) itself is not yet overdue.
  if (values.status === "draft") return "draft";
  if (remaining <= 0) return "paid";
  if (values.due_date && String(values.due_date) < day(0)) return "overdue";
  return paid > 0 ? "partially_paid" : "issued";
}

export function invoiceBalances(tables: Tables, paidBy: (allocation: Row) => number): MoneyInvoice[] {
  const of = (table: string, { id }: Row) =>
    (tables[table] ?? []).filter(({ values }) => values.invoice_id === id);
  return (tables.invoice ?? []).map((invoice) => {
    const { opening_balance_minor: opening = 0 } = invoice.values;
    // Without ledger lines the amounts can't be known, so they are null instead of a misleading 0,
    // and the status reads "issued" whatever the row holds.
    if (!invoice.values.ledger_managed) {
      const unknown = { total_minor: null, paid_minor: null, remaining_minor: null };
      return {
        ...invoice.values,
        id: invoice.id,
        status: "issued",
        ...unknown,
        opening_balance_minor: Number(opening),
      };
    }
    const total = sumOf([...of("money_invoice_line", invoice), ...of("money_adjustment", invoice)]);
    const paid = of("money_allocation", invoice).reduce((total, row) => total + paidBy(row), 0);
    // The opening balance counts as money already received: a total of 1000 with 150 paid and an
    // opening of 400 leaves 450.
    const remaining = total - paid - Number(opening);
    return {
      ...invoice.values,
      id: invoice.id,
      status: statusOf(invoice, paid, remaining),
      total_minor: total,
      paid_minor: paid,
      remaining_minor: remaining,
      opening_balance_minor: Number(opening),
    };
  });
}

/** Each line stands for a charge that exists already, of the same client and currency. */
function addLines(workspace: Workspace, invoice: Row, wanted: z.output<typeof lines>): void {
  for (const { obligation_id, amount_minor } of wanted) {
    const charge = insistFound(findRow(workspace, "money_obligation", obligation_id)).values;
    // Keeps amounts of different currencies from being added into one total, and charges of one
    // client off another's invoice.
    insist(charge.client_id === invoice.values.client_id && charge.currency === invoice.values.currency);
    addRow(workspace, "money_invoice_line", {
      invoice_id: invoice.id,
      obligation_id,
      name: charge.name!,
      amount_minor,
      currency: charge.currency!,
    });
  }
}

const newInvoice = z.strictObject({
  number: text,
  client_id: id,
  due_date: z.iso.date().nullable(),
  currency,
  lines,
});

export function prepareInvoice(workspace: Workspace, values: Values, tripId: string | null): void {
  // The lines are split off because they become rows of their own; only the remaining terms go on
  // the invoice row.
  const { lines: wanted, ...terms } = accept(newInvoice, values);
  insist(findRow(workspace, "client", terms.client_id));
  const invoice = addRow(workspace, "invoice", {
    ...terms,
    trip_id: tripId,
    status: "draft",
    ledger_managed: true,
    issuance_source: null,
    opening_balance_minor: 0,
  });
  addLines(workspace, invoice, wanted);
}

const issue = z.strictObject({ invoice_id: id, date: z.iso.date(), source: text });

export function issueInvoice(workspace: Workspace, values: Values): void {
  const { invoice_id, date, source } = accept(issue, values);
  const invoice = insistFound(findRow(workspace, "invoice", invoice_id));
  // Both conditions answer with the same code, so an unmanaged invoice is also refused as
  // "already_issued".
  insist(invoice.values.status === "draft" && invoice.values.ledger_managed, "already_issued");
  changeRow(workspace, invoice, { status: "sent", issued_on: date, issuance_source: source });
}

/** An invoice from before the ledger gets lines, and what was paid then stays as its opening balance. */
export function adoptInvoice(workspace: Workspace, values: Values): void {
  const wanted = accept(z.strictObject({ invoice_id: id, currency, lines }), values);
  const invoice = insistFound(findRow(workspace, "invoice", wanted.invoice_id));
  insist(!invoice.values.ledger_managed, "already_adopted");
  // This must come before addLines, which compares each charge with the currency on the invoice
  // row; hence the changed row is passed on, not the one found earlier.
  const adopted = changeRow(workspace, invoice, { currency: wanted.currency, ledger_managed: true });
  addLines(workspace, adopted, wanted.lines);
}

/** Part of an opening balance turns out to be a payment that is recorded already. */
export function reconcileOpening(workspace: Workspace, values: Values): void {
  const { invoice_id, allocation_id } = accept(
    z.strictObject({ invoice_id: id, allocation_id: id, source: text }),
    values,
  );
  const invoice = insistFound(findRow(workspace, "invoice", invoice_id));
  const allocation = insistFound(findRow(workspace, "money_allocation", allocation_id));
  const opening = Number(invoice.values.opening_balance_minor ?? 0);
  const amount = Number(allocation.values.amount_minor);
  // An allocation can settle one invoice at most, and moving more than the opening balance would
  // turn that balance negative.
  insist(!allocation.values.invoice_id && amount <= opening, "over_reconciled");
  insist(membersOf(workspace, "money_invoice_line", "invoice_id", invoice_id).length > 0, "not_adopted");
  changeRow(workspace, allocation, { invoice_id });
  // The opening falls by what the allocation now pays, so the remainder holds. With a total of
  // 1000 and an opening of 400, moving a counted payment of 150 gives 1000 - 150 - 250 = 600, the
  // same as 1000 - 400 before.
  changeRow(workspace, invoice, { opening_balance_minor: opening - amount });
}
