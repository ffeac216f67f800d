/*
 * Saves the fees of a trip with their installments, and logs each change in the plan's
 * `feeHistory`. `saveFee` first checks that the setup is current and the fee unlocked, takes a
 * snapshot, then deletes the fee or hands it to `writeFee`, and takes another. `writeFee`
 * validates the amounts itself before it writes.
 */
import { randomUUID } from "node:crypto";
import type { FeeRow } from "@shared/records/trip-creation";
import type { FeeSnapshot } from "@shared/records/trip-operation-state";
import { modelOf } from "../model/model";
import { addRow, changeRow, deleteRow, findRow, membersOf, type Row, type Values } from "../records/records";
import { isDay } from "../records/values";
import { insist, insistCurrent, insistFound } from "../refusal";
import { ACCOUNT, type Workspace } from "../service";
import { isOperationRow, type TripAction, textOf } from "./trip-action";
import { setupRevision } from "./trip-state";

const installmentsOf = (workspace: Workspace, feeId: string) =>
  membersOf(workspace, "fee_installment", "fee_id", feeId);

function snapshotOf(workspace: Workspace, { id, values }: Row): FeeSnapshot {
  // Boolean values, such as `ledger_managed`, stay out of the history.
  const plain = Object.entries(values).filter(([, value]) => typeof value !== "boolean");
  return {
    id,
    values: Object.fromEntries(plain) as NonNullable<FeeSnapshot>["values"],
    installments: installmentsOf(workspace, id).map(({ values }) => ({
      label: String(values.name),
      amount: Number(values.amount),
      due: String(values.due_date),
    })),
  };
}

/**
 * Whole cents make sums exact. "12.5" gives 1250, while "012", "-1" and "1.234" are refused. The
 * rounding matters: 19.99 * 100 is slightly below 1999 in floating point.
 */
const cents = (amount: string) => {
  insist(/^(0|[1-9]\d{0,10})(\.\d{1,2})?$/.test(amount), "invalid_amount");
  return Math.round(Number(amount) * 100);
};

/** Refuses a price that isn't one, and a schedule that doesn't add up to it. */
function insistSound({ description, basis, amount, rate, installments }: FeeRow): void {
  insist(description.trim(), "missing_description");
  // An hourly fee needs a rate above zero and can't have a schedule.
  if (basis === "hourly") insist(cents(rate) > 0 && installments.length === 0, "invalid_fee");
  else {
    // An amount of "100" with installments of "33.33", "33.33" and "33.34" adds up to 10000 cents
    // and passes. A fixed fee without installments is refused, as its total is 0.
    const total = installments.reduce((sum, each) => sum + cents(each.amount), 0);
    insist(cents(amount) > 0 && total === cents(amount), "invalid_schedule");
    insist(
      installments.every(({ label, due }) => label.trim() && isDay(due)),
      "invalid_schedule",
    );
  }
}

/** Writes the fee and the whole of its schedule. */
export function writeFee(workspace: Workspace, trip: Row, fee: FeeRow): Row {
  const rate = fee.useDefault ? String(trip.values.hourly_rate ?? "") : fee.rate;
  // Checks the rate that will apply, which may be the trip's own, before any row is written.
  insistSound({ ...fee, rate });
  const isFixed = fee.basis === "fixed";
  const values: Values = {
    description: fee.description,
    kind: fee.kind,
    billing_basis: fee.basis,
    amount: isFixed ? Number(fee.amount) : null,
    rate: isFixed ? null : Number(rate),
    estimated_hours: fee.estimatedHours ? Number(fee.estimatedHours) : null,
    notes: fee.notes,
  };
  // An existing fee gets only the values above; its status, currency and invoice stay as they are.
  const existing = findRow(workspace, "fee", fee.key);
  const row = existing
    ? changeRow(workspace, existing, values)
    : addRow(
        workspace,
        "fee",
        {
          ...values,
          trip_id: trip.id,
          client_id: trip.values.client_id ?? null,
          currency: modelOf(workspace).currency ?? "EUR",
          status: "draft",
          ledger_managed: false,
          invoice_id: null,
        },
        fee.key,
      );
  // The old schedule goes first, because the new installments may reuse its keys and those left
  // out must disappear.
  for (const installment of installmentsOf(workspace, row.id)) deleteRow(workspace, installment);
  for (const { key, label, amount, due } of fee.installments) {
    addRow(
      workspace,
      "fee_installment",
      { fee_id: row.id, name: label, amount: Number(amount), due_date: due },
      key,
    );
  }
  return row;
}

const isLocked = ({ values }: Row) =>
  values.ledger_managed === true || !!values.invoice_id || /^(paid|invoiced)$/.test(String(values.status));

/** Adds, changes or removes one fee, and keeps what it was. */
export function saveFee(action: TripAction): void {
  const { workspace, trip, plan, values } = action;
  insistCurrent(values.setupRevision === setupRevision(workspace, plan, trip.id));
  const { fee, removeId } = values;
  // `removeId` wins over `fee`. `Object` keeps the lookup from throwing when no fee was sent.
  const existing = findRow(workspace, "fee", removeId ?? Object(fee).key);
  // A fee that doesn't exist yet passes, since it may be a new one.
  insist(!existing || (existing.values.trip_id === trip.id && !isLocked(existing)), "locked_fee");
  // Must be taken before the writes below, or the history would lose the old state.
  const before = existing ? snapshotOf(workspace, existing) : null;
  const reason = textOf(action, "reason");

  let after: FeeSnapshot = null;
  if (removeId) {
    insist(reason.trim(), "missing_reason");
    const removed = insistFound(existing);
    for (const installment of installmentsOf(workspace, removed.id)) deleteRow(workspace, installment);
    deleteRow(workspace, removed);
  } else {
    insist(isOperationRow(fee) && "basis" in fee, "invalid_fee");
    after = snapshotOf(workspace, writeFee(workspace, trip, fee));
  }
  // No `after` means removed, no `before` means added, and both mean updated.
  plan.feeHistory.push({
    id: `fee-event-${randomUUID().slice(0, 8)}`,
    kind: after === null ? "removed" : before === null ? "added" : "updated",
    at: new Date().toISOString(),
    by: ACCOUNT.label,
    reason,
    before,
    after,
  });
}
