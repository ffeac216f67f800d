/*
 * Builds the forms that allocate, reverse or confirm a payment that already exists. Each builder
 * returns a specification with the fields, the starting values and what is sent along, and the
 * payment's id goes into the request without being asked for. Allocation does the most: it narrows
 * the choices to the payment's client and currency, and uses mostFor to explain an amount that is
 * too high.
 */
import type { TextKey } from "@shared/i18n/translate";
import type { FlatRow, TravelOperations } from "@shared/records/travel-operations";
import { rowOptions, sameRow, toMinor, travelNumber, travelText } from "@shared/travel/travel-values";
import type { TravelOperationSpec } from "../forms/travel-operation-spec";
import { chargeField } from "./charge-forms";
import { allocationName, amountText } from "./ledger-names";
import { amountField, dateField, externalReferenceField, type MoneyForms, reasonField } from "./money-forms";

/**
 * Any other kind of payment takes the general title in allocate.
 */
const ALLOCATION_TITLES = new Map<unknown, TextKey>([
  ["refund", "travelOps.allocateRefund"],
  ["retainer", "travelOps.applyRetainer"],
]);

/** Says what a payment was for. A refund also says which earlier answer to that it takes back. */
export function allocate(forms: MoneyForms, payment: FlatRow): TravelOperationSpec {
  const { t, records } = forms;
  const currency = travelText(payment, "currency");
  const isRefund = payment.kind === "refund";
  const ofClient = ({ client_id }: FlatRow) => client_id === payment.client_id;
  // A charge must match the payment's currency exactly, because the amount is entered and
  // converted in that currency alone. If none is left, the field's hint says so.
  const charges = records.money_obligation?.filter((row) => ofClient(row) && row.currency === currency);
  // Only managed invoices that were sent can be chosen. Unlike a charge, an invoice without a
  // currency is also accepted.
  const invoices = records.invoice?.filter(
    (row) =>
      ofClient(row) &&
      row.ledger_managed &&
      row.status === "sent" &&
      (!row.currency || row.currency === currency),
  );
  // A refund names the payment it came from in original_id, so these are the allocations of that
  // earlier payment. They are offered only when the payment is a refund.
  const refunded = records.money_allocation?.filter(
    ({ transaction_id }) => transaction_id === payment.original_id,
  );
  return {
    action: "allocate-payment",
    title: t(ALLOCATION_TITLES.get(payment.kind) ?? "travelOps.allocate"),
    fields: [
      {
        ...chargeField(forms, charges),
        hint: charges?.length ? undefined : t("travelOps.noChargesInCurrency", { currency }),
      },
      amountField(forms, currency),
      { key: "invoice_id", label: t("travelOps.invoice"), type: "select", options: rowOptions(invoices) },
      ...(isRefund ? [originalAllocationField(forms, "original_allocation_id", refunded)] : []),
    ],
    // An invoice that wasn't chosen is sent as null. For anything but a refund the last spread
    // adds nothing, so the request has no original_allocation_id at all.
    build: ({ obligation_id, amount = "", invoice_id, original_allocation_id }) => ({
      transaction_id: payment.id,
      obligation_id,
      amount_minor: toMinor(amount, currency),
      invoice_id: invoice_id || null,
      ...(isRefund && { original_allocation_id }),
    }),
    invalidHint({ obligation_id }, { money }) {
      const most = mostFor(payment, obligation_id, money);
      return Number.isFinite(most)
        ? t("travelOps.allocateLess", { amount: amountText(forms, most, currency) })
        : undefined;
    },
  };
}

/** What may go to a charge: no more than is left of the payment, nor than a client still owes. */
function mostFor(
  { id, kind }: FlatRow,
  chargeId: unknown,
  { receipts, obligations }: TravelOperations["money"],
) {
  const receipt = receipts.find((each) => each.id === id);
  const charge = obligations.find((each) => each.id === chargeId);
  // No receipt or no figure means no known limit, hence Infinity; a real zero stays zero. If both
  // limits are infinite, the form gives no hint.
  const left = travelNumber(receipt ?? {}, "unapplied_minor") ?? Infinity;
  // What remains of the charge limits only money from the client, so refunds and supplier
  // disbursements skip it.
  const isFromClient = kind !== "refund" && kind !== "supplier_disbursement";
  const owed = isFromClient && charge ? charge.remaining_minor : Infinity;
  // With 30000 unapplied and 20000 still owed, a client's payment may give 20000, a refund 30000.
  // A negative figure becomes 0.
  return Math.max(0, Math.min(left, owed));
}

/**
 * The caller chooses the key under which the answer is sent. Without allocations the list is
 * empty, and as the field is required, there is nothing to answer it with.
 */
export const originalAllocationField = (forms: MoneyForms, key: string, allocations: FlatRow[] = []) => ({
  key,
  label: forms.t("travelOps.originalAllocation"),
  type: "select" as const,
  required: true,
  options: allocations.map((row) => ({ value: row.id, label: allocationName(forms, row) })),
});

/** Cancels a whole payment, and keeps it in the history. */
export const reverse = (forms: MoneyForms, payment: FlatRow): TravelOperationSpec => ({
  action: "reverse-payment",
  title: forms.t("travelOps.reverse"),
  hint: forms.t("travelOps.correctionHistory"),
  fields: [reasonField(forms), externalReferenceField(forms), dateField(forms)],
  initial: { date: forms.today },
  extra: { transaction_id: payment.id },
});

/** Notes that a payment which was expected has come. */
export function confirm(forms: MoneyForms, expected: FlatRow): TravelOperationSpec {
  // The starting values and the id come from the row that sameRow picks out of the form's records,
  // not from the row passed in.
  const payment = sameRow(forms.records.money_transaction, expected);
  return {
    action: "confirm-payment",
    title: forms.t("travelOps.confirmRecordedPayment"),
    fields: [
      { key: "source", label: forms.t("travelOps.source"), required: true },
      externalReferenceField(forms),
    ],
    initial: {
      source: travelText(payment, "source"),
      external_reference: travelText(payment, "external_reference"),
    },
    extra: { transaction_id: payment.id },
  };
}
