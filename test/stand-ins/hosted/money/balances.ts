/*
 * Derives balances for charges, invoices, payments and currencies from raw ledger rows. balancesOf
 * first narrows the transactions to the payments that count and keys them by id. That map is then
 * the shared lookup for charge balances, invoice payments and summary weights, so an allocation of
 * a pending or reversed payment adds nothing to what was paid. Charges are worked out before the
 * summaries, which add up their totals per currency. Refunds are entered as positive amounts and
 * get their minus sign through flowOf.
 */
import type { MoneyObligation, MoneySummary } from "@shared/records/travel-operations";
import type { Row } from "../records/records";
import { invoiceBalances } from "./invoices";
import type { Tables } from "./scope";

const sum = (rows: Row[], amountOf = ({ values }: Row) => Number(values.amount_minor)) =>
  rows.reduce((total, row) => total + amountOf(row), 0);

/** Payments that count: confirmed, and not taken back. */
function effective({ money_transaction: transactions = [] }: Tables) {
  // A reversal points at the payment it undoes through original_id; these ids also go out to the
  // caller as reversed_ids.
  const reversedIds = transactions
    .filter(({ values }) => values.kind === "reversal")
    .map(({ values }) => String(values.original_id));
  // The kind must be tested as well as the status, because reversePayment copies the status of the
  // original, so a reversal entry is itself "confirmed".
  const payments = transactions.filter(
    ({ id, values }) =>
      values.kind !== "reversal" && values.status === "confirmed" && !reversedIds.includes(id),
  );
  return { reversedIds, payments };
}

const isOwnIncome = (category: unknown) => category === "agency_fee" || category === "commission";

/** What kind of payment it is; a refund takes back one of the kind that its payment had. */
function flowOf({ values }: Row, payments: Map<string, Row>) {
  const original = values.kind === "refund" && payments.get(String(values.original_id));
  // A refund of a client_receipt yields kind "client_receipt" with sign -1. If the original is not
  // among the counted payments, the kind falls back to "refund", which has no weight in HELD or
  // CREDIT.
  return { kind: String((original || { values }).values.kind), sign: values.kind === "refund" ? -1 : 1 };
}

/** The first due date that the payments so far don't reach. */
function nextDue(installments: Row[], paid: number): string | null {
  const open = [...installments].sort((a, b) =>
    String(a.values.due_date) < String(b.values.due_date) ? -1 : 1,
  );
  let covered = 0;
  // With installments of 300 and 700 and 300 paid, covered is 300 after the first, which is not
  // above 300, so the second date is returned. Once 1000 is paid, or when there are no
  // installments, the result is null.
  for (const { values } of open) {
    covered += Number(values.amount_minor);
    if (covered > paid) return String(values.due_date);
  }
  return null;
}

function balanceOf(obligation: Row, tables: Tables, payments: Map<string, Row>): MoneyObligation {
  const { id, values } = obligation;
  // Yields signed amounts with their kind, so a payment of 500 and a refund of 200 on the same
  // charge add up to 300.
  const allocations = (tables.money_allocation ?? []).flatMap(
    ({ values: { obligation_id, ...allocation } }) => {
      const payment = payments.get(String(allocation.transaction_id));
      if (!payment || obligation_id !== id) return [];
      const { kind, sign } = flowOf(payment, payments);
      return [{ kind, amount: sign * Number(allocation.amount_minor) }];
    },
  );
  // Money passed on to the supplier is counted apart from money paid in, because both can be
  // allocated to the same charge. A refund of a disbursement lowers the supplier side.
  const paidBy = (isSupplier: boolean) =>
    allocations
      .filter(({ kind }) => (kind === "supplier_disbursement") === isSupplier)
      .reduce((total, { amount }) => total + amount, 0);
  const [paid, supplierPaid] = [paidBy(false), paidBy(true)];
  const corrections = (tables.money_adjustment ?? []).filter((row) => row.values.obligation_id === id);
  const amount = Number(values.amount_minor);
  const total = amount + sum(corrections);
  const installments = (tables.money_installment ?? []).filter(
    (row) => row.values.obligation_id === id && row.values.status === "active",
  );
  // The spread comes first so that the computed figures win over stored columns of the same name.
  // The supplier remainder is null, not zero, where the agency owes no supplier: on direct routes
  // and for its own fees and commissions.
  return {
    ...values,
    id,
    currency: String(values.currency),
    amount_minor: amount,
    total_minor: total,
    paid_minor: paid,
    remaining_minor: total - paid,
    supplier_paid_minor: supplierPaid,
    supplier_remaining_minor:
      values.route === "agency" && !isOwnIncome(values.category) ? total - supplierPaid : null,
    next_due: nextDue(installments, paid),
  };
}

/** Which payments change what the agency holds for its clients, and which give a client credit. */
const HELD: Record<string, number> = { client_receipt: 1, retainer: 1, supplier_disbursement: -1 };
/**
 * Kinds absent from a table weigh 0. A fee_receipt therefore gives credit but adds nothing to the
 * funds held, and a direct_payment touches neither.
 */
const CREDIT: Record<string, number> = { client_receipt: 1, fee_receipt: 1, retainer: 1 };

/** All sums that the money views show; nothing of it is stored. */
export function balancesOf(tables: Tables) {
  const { reversedIds, payments } = effective(tables);
  const byId = new Map(payments.map((payment) => [payment.id, payment]));
  const obligations = (tables.money_obligation ?? []).map((row) => balanceOf(row, tables, byId));
  const receipts = payments.map(({ id, values }) => {
    const applied = (tables.money_allocation ?? []).filter((row) => row.values.transaction_id === id);
    return {
      id,
      currency: String(values.currency),
      unapplied_minor: Number(values.amount_minor) - sum(applied),
    };
  });
  // Built from the same payments list that the summaries walk, which is why the non-null lookup
  // below finds an entry for each row.
  const unapplied = new Map(receipts.map((receipt) => [receipt.id, receipt.unapplied_minor]));
  const weight = (weights: Record<string, number>, payment: Row): number => {
    // Two minus signs cancel: a refund of a supplier_disbursement weighs -1 * -1 = 1 in HELD, so
    // the money counts as held again.
    const { kind, sign } = flowOf(payment, byId);
    return sign * (weights[kind] ?? 0);
  };
  // Payments contribute currencies too, so a currency with a receipt but no charge yet still gets
  // a summary.
  const currencies = [...new Set([...obligations, ...receipts].map(({ currency }) => currency))];
  const summaries = currencies.map((currency): MoneySummary => {
    const charges = obligations.filter((each) => each.currency === currency);
    const totalOf = (isWanted: (category: unknown) => boolean) =>
      charges
        .filter(({ category }) => isWanted(category))
        .reduce((total, each) => total + each.total_minor, 0);
    const own = payments.filter(({ values }) => values.currency === currency);
    return {
      currency,
      travel_cost_minor: totalOf((category) => !isOwnIncome(category)),
      agency_fees_minor: totalOf((category) => category === "agency_fee"),
      commissions_minor: totalOf((category) => category === "commission"),
      supplier_due_minor: charges.reduce((total, each) => total + (each.supplier_remaining_minor ?? 0), 0),
      client_funds_held_minor: sum(own, (row) => weight(HELD, row) * Number(row.values.amount_minor)),
      unapplied_minor: sum(own, (row) => weight(CREDIT, row) * unapplied.get(row.id)!),
    };
  });
  /** A refund takes away from what was paid on an invoice. */
  function paidBy({ values }: Row): number {
    // Allocations whose payment doesn't count give 0 here, in line with how balanceOf drops them.
    const payment = byId.get(String(values.transaction_id));
    return payment ? flowOf(payment, byId).sign * Number(values.amount_minor) : 0;
  }
  const overpaid = obligations.filter(({ remaining_minor }) => remaining_minor < 0);
  return {
    obligations,
    invoices: invoiceBalances(tables, paidBy),
    receipts,
    summaries,
    reversed_ids: reversedIds,
    exceptions: overpaid.map(({ id }) => ({ kind: "overpaid", id })),
  };
}
