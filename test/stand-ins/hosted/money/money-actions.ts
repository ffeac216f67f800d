/*
 * Carries out the actions that write charges, installments, payments and allocations. A charge is
 * defined from a trip item, fee or commission, may get a schedule, and is paid in two steps: a
 * payment is recorded and, if pending, confirmed, and then parts of it are allocated to charges.
 * Limits are checked against freshly computed balances of the whole workspace, not against stored
 * totals. Payments are taken back by adding entries, and a replaced schedule stays as inactive
 * rows.
 */
import { z } from "zod";
import { addRow, changeRow, findRow, membersOf, type Row } from "../records/records";
import { insist, insistFound } from "../refusal";
import type { Workspace } from "../service";
import { balancesOf } from "./balances";
import { scheduleOf, tablesOf } from "./scope";
import { accept, amount, currency, day, id, text, type Values } from "./shapes";

const charge = z.strictObject({
  source_entity: z.enum(["trip_item", "fee", "commission"]),
  source_id: id,
  amount_minor: amount,
  currency,
  route: z.enum(["direct", "agency"]),
  payer: text,
  payee: text,
  source: text,
});

/**
 * Each kind of source has its own reference column on the charge; defineObligation uses it both to
 * find duplicates and to fill in the link.
 */
const SOURCE_COLUMNS = { trip_item: "booking_id", fee: "fee_id", commission: "commission_id" };

export function defineObligation(workspace: Workspace, values: Values): void {
  const { source_entity: entity, source_id: sourceId, ...terms } = accept(charge, values);
  const origin = insistFound(findRow(workspace, entity, sourceId));
  const column = SOURCE_COLUMNS[entity];
  // One source gives one charge. A second would count the same cost twice in the summaries.
  insist(membersOf(workspace, "money_obligation", column, sourceId).length === 0, "already_tracked");
  // From now on the fee is kept here, and no longer changed where it was agreed.
  if (entity === "fee") changeRow(workspace, origin, { ledger_managed: true });
  const trip = findRow(workspace, "trip", origin.values.trip_id);
  // The three reference columns start as null, and the computed key then overwrites the one that
  // fits the source, so it has to stand after them. The client comes from the source itself first,
  // then from its trip.
  addRow(workspace, "money_obligation", {
    name: String(origin.values.name ?? origin.values.description ?? sourceId),
    trip_id: trip?.id ?? null,
    client_id: origin.values.client_id ?? trip?.values.client_id ?? null,
    category:
      entity === "trip_item" ? (origin.values.kind ?? null) : entity === "fee" ? "agency_fee" : entity,
    booking_id: null,
    fee_id: null,
    commission_id: null,
    [column]: sourceId,
    ...terms,
  });
}

const installment = { name: text, due_date: day };
const schedule = z.strictObject({
  obligation_id: id,
  installments: z.union([
    z.array(z.strictObject({ ...installment, amount_minor: amount })).min(1),
    z.array(z.strictObject({ ...installment, basis_points: z.int().positive() })).min(1),
  ]),
});

/** Replaces the schedule of a charge. Of shares in percent, the last one takes what rounding leaves over. */
export function scheduleObligation(workspace: Workspace, values: Values): void {
  const { obligation_id: obligationId, installments } = accept(schedule, values);
  // The schedule must add up to the total including adjustments, which is computed and not on the
  // charge row.
  const { obligations } = balancesOf(tablesOf(workspace, null));
  const total = insistFound(obligations.find(({ id }) => id === obligationId)).total_minor;
  // Rounding down keeps the shares from exceeding the total before the last one is topped up.
  const shares = installments.map((each) =>
    "amount_minor" in each ? each.amount_minor : Math.floor((total * each.basis_points) / 10_000),
  );
  if (installments.every((each) => "basis_points" in each)) {
    const points = installments.reduce((sum, each) => sum + each.basis_points, 0);
    insist(points === 10_000, "incomplete_schedule");
    // Three shares of 3333, 3333 and 3334 basis points of 1000 each floor to 333, together 999, so
    // the last one becomes 334.
    shares[shares.length - 1]! += total - shares.reduce((sum, share) => sum + share, 0);
  }
  // Fixed amounts are not adjusted, so this is where a schedule that misses the total is refused.
  insist(shares.reduce((sum, share) => sum + share, 0) === total, "incomplete_schedule");

  // The old rows are retired before new ones are added. In the other order scheduleOf would also
  // return the new active rows, and they would be replaced at once.
  for (const row of scheduleOf(workspace, obligationId)) changeRow(workspace, row, { status: "replaced" });
  installments.forEach(({ name, due_date }, at) => {
    addRow(workspace, "money_installment", {
      obligation_id: obligationId,
      name,
      due_date,
      amount_minor: shares[at]!,
      status: "active",
    });
  });
}

const payment = z.strictObject({
  name: text,
  client_id: id,
  trip_id: id.nullable(),
  kind: z.enum([
    "client_receipt",
    "fee_receipt",
    "direct_payment",
    "supplier_disbursement",
    "retainer",
    "commission_receipt",
    "refund",
  ]),
  amount_minor: amount,
  currency,
  date: day,
  payer: text,
  payee: text,
  status: z.enum(["confirmed", "pending"]),
  method: text,
  method_id: id.nullable(),
  source: text,
  external_reference: text,
  original_id: id.optional(),
});

/**
 * A refund carries original_id as well, so the kind has to be checked: a payment with a refund
 * still stands.
 */
const isReversed = (workspace: Workspace, transactionId: string) =>
  membersOf(workspace, "money_transaction", "original_id", transactionId).some(
    ({ values }) => values.kind === "reversal",
  );

/** A payment that took place and still stands. */
function standing(workspace: Workspace, transactionId: unknown): Row {
  const row = insistFound(findRow(workspace, "money_transaction", transactionId));
  insist(row.values.kind !== "reversal" && row.values.status === "confirmed", "not_confirmed");
  insist(!isReversed(workspace, row.id), "reversed");
  return row;
}

export function recordPayment(workspace: Workspace, values: Values): void {
  const record = accept(payment, values);
  // The client must exist, and money can't pass from a party to itself.
  insist(findRow(workspace, "client", record.client_id) && record.payer !== record.payee);
  insist(record.trip_id === null || findRow(workspace, "trip", record.trip_id));
  // A refund must name its original, and no other kind may. The original has to be confirmed and
  // not reversed.
  insist((record.kind === "refund") === (record.original_id !== undefined));
  if (record.original_id) standing(workspace, record.original_id);
  addRow(workspace, "money_transaction", { ...record, original_id: record.original_id ?? null });
}

const confirmation = z.strictObject({ transaction_id: id, source: text, external_reference: text });

export function confirmPayment(workspace: Workspace, values: Values): void {
  const { transaction_id: transactionId, ...evidence } = accept(confirmation, values);
  const row = insistFound(findRow(workspace, "money_transaction", transactionId));
  // Blocks a second confirmation, which would overwrite the source and external reference of the
  // first.
  insist(row.values.status === "pending", "not_pending");
  changeRow(workspace, row, { ...evidence, status: "confirmed" });
}

const reversal = z.strictObject({ transaction_id: id, reason: text, external_reference: text, date: day });

/** The payment stays in the history, with an entry that takes it back. */
export function reversePayment(workspace: Workspace, values: Values): void {
  const { transaction_id: transactionId, reason, ...evidence } = accept(reversal, values);
  const original = standing(workspace, transactionId);
  const { payer, payee } = original.values;
  // The spread order matters: the copied amount, currency and client stay, while date and
  // reference come from the reversal and the parties are swapped. The copied status is
  // "confirmed", since standing has checked it.
  addRow(workspace, "money_transaction", {
    ...original.values,
    ...evidence,
    name: reason,
    kind: "reversal",
    payer: payee!,
    payee: payer!,
    original_id: original.id,
  });
}

const allocation = z.strictObject({
  transaction_id: id,
  obligation_id: id,
  amount_minor: amount,
  invoice_id: id.nullable(),
  original_allocation_id: id.optional(),
});

export function allocatePayment(workspace: Workspace, values: Values): void {
  const record = accept(allocation, values);
  // Pending and reversed payments stop here, so the receipts computed below contain this
  // transaction.
  const transaction = standing(workspace, record.transaction_id);
  const obligation = insistFound(findRow(workspace, "money_obligation", record.obligation_id));
  insist(
    obligation.values.client_id === transaction.values.client_id &&
      obligation.values.currency === transaction.values.currency,
    "foreign_charge",
  );
  const { receipts, obligations } = balancesOf(tablesOf(workspace, null));
  const unapplied = receipts.find((receipt) => receipt.id === transaction.id)?.unapplied_minor ?? 0;
  // Of a payment of 500 with 300 already allocated, at most 200 can still be placed. This holds
  // for refunds and supplier payments too.
  insist(record.amount_minor <= unapplied, "over_allocated");
  // A refund raises what remains on a charge, so it isn't held to the remainder; instead it must
  // refer to an allocation of the payment that it refunds. A supplier disbursement doesn't count
  // towards the client's side, so that remainder is no limit for it either.
  if (transaction.values.kind === "refund") {
    const original = insistFound(findRow(workspace, "money_allocation", record.original_allocation_id));
    insist(original.values.transaction_id === transaction.values.original_id, "foreign_allocation");
  } else if (transaction.values.kind !== "supplier_disbursement") {
    const remaining = obligations.find(({ id }) => id === obligation.id)!.remaining_minor;
    insist(record.amount_minor <= remaining, "over_allocated");
  }
  addRow(workspace, "money_allocation", {
    ...record,
    original_allocation_id: record.original_allocation_id ?? null,
    client_id: obligation.values.client_id ?? null,
  });
}
