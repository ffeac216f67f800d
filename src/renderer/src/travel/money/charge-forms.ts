/*
 * Defines the forms with which charges are tracked, corrected and budgeted. Each builder returns a
 * specification: the fields to show, their first values, and a `build` that turns the typed texts
 * into the values of the operation. Amounts are typed as text and become minor units only in
 * `build`, by `toMinor` with their currency. The category and charge choices are functions of
 * their own, so that other code can offer the same ones.
 */
import type { FlatRow, MoneyInvoice, MoneyObligation } from "@shared/records/travel-operations";
import {
  rowName,
  rowOptions,
  sameRow,
  toMinor,
  travelNumber,
  travelText,
  tripTitle,
} from "@shared/travel/travel-values";
import type { TravelOperationSpec } from "../forms/travel-operation-spec";
import { itemKindOptions } from "../plan/trip-item-draft";
import { amountText } from "./ledger-names";
import {
  amountField,
  currencyField,
  dateField,
  evidenceField,
  type MoneyForms,
  reasonField,
  usualCurrency,
} from "./money-forms";

/** The records that a charge can be for. */
export type ChargeSource = "trip_item" | "fee" | "commission";

/** Starts tracking what a booking, a fee or a commission costs. The `owner` is whose it is, should the page not know them. */
export function define(
  forms: MoneyForms,
  chosen: FlatRow,
  entity: ChargeSource,
  owner?: FlatRow,
): TravelOperationSpec {
  const { t, records, model, trip } = forms;
  // All that follows reads this row rather than `chosen`, including the id that is sent.
  const source = sameRow(records[entity], chosen);
  const clientId = source.client_id ?? trip?.client_id;
  // The row's own client goes before the trip's. `owner` steps in only when no client row with
  // that id is in the records; without it too, the payer starts blank and has to be typed.
  const client = records.client?.find(({ id }) => id === clientId) ?? owner;
  // The amount starts from the first of three fields that isn't null or undefined. Since `??` lets
  // zero through, a `confirmed_cost` of 0 starts the form at "0" and doesn't fall back to
  // `amount`. The payee is filled in only for a fee, with the model's label.
  return {
    action: "define-obligation",
    title: t("travelOps.defineCharge"),
    hint: t("financeDesign.setUpHint"),
    fields: [
      amountField(forms),
      currencyField(forms),
      {
        key: "route",
        label: t("travelOps.route"),
        type: "select",
        required: true,
        options: [
          { value: "direct", label: t("travelOps.directRoute") },
          { value: "agency", label: t("travelOps.agencyRoute") },
        ],
      },
      { key: "payer", label: t("travelOps.payer"), required: true },
      { key: "payee", label: t("travelOps.payee"), required: true },
      { key: "source", label: t("travelOps.agreement"), required: true },
    ],
    initial: {
      amount: String(source.confirmed_cost ?? source.amount ?? source.expected ?? ""),
      currency: travelText(source, "currency") || usualCurrency(forms),
      route: "direct",
      payer: client ? travelText(client, "name") : "",
      payee: entity === "fee" ? (model.label ?? "") : "",
    },
    // The form's `source` is the typed evidence. It is renamed here because `source` already means
    // the row being charged for, whose id goes into `source_id`.
    build: ({ amount = "", currency = "", route, payer, payee, source: evidence }) => ({
      source_entity: entity,
      source_id: source.id,
      amount_minor: toMinor(amount, currency),
      currency,
      route,
      payer,
      payee,
      source: evidence,
    }),
  };
}

/** What a correction is made to. */
type CorrectionTarget = { obligation: MoneyObligation } | { invoice: MoneyInvoice };

/** Changes a charge, or one charge on an invoice, by an amount that may be negative. */
export function correction(forms: MoneyForms, target: CorrectionTarget): TravelOperationSpec {
  const { t, records, today } = forms;
  const invoice = "invoice" in target ? target.invoice : null;
  // The row being corrected, whichever kind it is. Its currency holds for the whole correction, so
  // the form has no currency field.
  const corrected = "invoice" in target ? target.invoice : target.obligation;
  const currency = travelText(corrected, "currency");
  // The charges on the invoice being corrected, which limit what its charge field offers. It is
  // used only when the target is an invoice.
  const invoiced = new Set(
    records.money_invoice_line
      ?.filter(({ invoice_id }) => invoice_id === invoice?.id)
      .map(({ obligation_id }) => obligation_id),
  );
  const lines = records.money_invoice_line?.filter(({ obligation_id }) => obligation_id === corrected.id);
  // The numbers of the invoices that already carry this charge, such as "14, 17". Whether it is
  // undefined or empty, the amount's hint falls back to the general one about differences.
  const numbers = records.invoice
    ?.filter(({ id }) => lines?.some(({ invoice_id }) => invoice_id === id))
    .map((row) => travelText(row, "number"))
    .join(", ");
  // `min: undefined` has to come after the spread of `amountField`, to lift any lower limit set
  // there; a correction downwards is a negative amount. The charge field appears only for an
  // invoice, since otherwise the target is itself the charge.
  return {
    action: "record-adjustment",
    title: t("travelOps.adjustment"),
    hint: t("travelOps.correctionHistory"),
    // Looks the row up in the `money` it is given, so the paid and remaining sums follow that
    // state. If the row isn't there, the sums it had when the form was made are used.
    subject: ({ money }) => {
      const rows: (MoneyInvoice | MoneyObligation)[] = invoice ? money.invoices : money.obligations;
      const { paid_minor, remaining_minor } = rows.find(({ id }) => id === corrected.id) ?? corrected;
      return {
        name: rowName(corrected),
        line: t("travelOps.remaining", {
          paid: amountText(forms, paid_minor, currency),
          remaining: amountText(forms, remaining_minor, currency),
        }),
      };
    },
    fields: [
      ...(invoice
        ? [
            chargeField(
              forms,
              records.money_obligation?.filter(({ id }) => invoiced.has(id)),
            ),
          ]
        : []),
      {
        ...amountField(forms, currency),
        min: undefined,
        hint: numbers ? t("travelOps.correctionOnInvoice", { numbers }) : t("travelOps.correctionDifference"),
      },
      reasonField(forms),
      evidenceField(forms),
      dateField(forms),
    ],
    initial: { date: today },
    // For an invoice the charge is the one picked in the form; for a charge it is the target's own
    // id, and no invoice is named.
    build: ({ amount = "", reason, source, date, obligation_id }) => ({
      reason,
      source,
      date,
      amount_minor: toMinor(amount, currency),
      currency,
      ...("invoice" in target
        ? { invoice_id: target.invoice.id, obligation_id }
        : { obligation_id: target.obligation.id }),
    }),
  };
}

/**
 * Options that share a label get their trip and amount added, so two charges both called "Planning
 * fee" can be told apart; a label that occurs once stays as it is. `charges[at]` relies on
 * `rowOptions` giving one option for each row, in the same order.
 */
export const chargeField = (forms: MoneyForms, charges: FlatRow[] = []) => ({
  key: "obligation_id",
  label: forms.t("travelOps.charge"),
  type: "select" as const,
  required: true,
  options: rowOptions(charges).map((option, at, all) =>
    all.some(({ value, label }) => value !== option.value && label === option.label)
      ? { ...option, label: [option.label, ...chargeDetails(forms, charges[at])].join(" · ") }
      : option,
  ),
});

/** What tells a charge from one of the same name: each of a client's trips may have its planning fee. */
function chargeDetails(forms: MoneyForms, charge: FlatRow = { id: "" }): string[] {
  const trip = forms.records.trip?.find(({ id }) => id === charge.trip_id);
  const amount = amountText(forms, travelNumber(charge, "amount_minor"), travelText(charge, "currency"));
  // A charge whose trip isn't in the records is told apart by its amount alone.
  return [...(trip ? [tripTitle(trip)] : []), amount];
}

/** What a budget can be for: one kind of booking, or the agency's own work. */
export function budgetCategories({ t, model }: MoneyForms) {
  return [
    ...itemKindOptions(model).map(({ key, label }) => ({ value: key, label })),
    { value: "agency_fee", label: t("travelOps.agencyFees") },
  ];
}

/** Sets what one kind of booking may cost on a trip. */
export function budget(forms: MoneyForms): TravelOperationSpec {
  const { t, records } = forms;
  return {
    action: "set-budget",
    title: t("travelOps.setBudget"),
    fields: [
      { key: "name", label: t("travelOps.description"), required: true },
      {
        key: "category",
        label: t("travelOps.category"),
        type: "select",
        required: true,
        options: budgetCategories(forms),
      },
      { key: "leg_id", label: t("travelOps.leg"), type: "select", options: rowOptions(records.trip_leg) },
      amountField(forms),
      currencyField(forms),
      { key: "assumption", label: t("travelOps.assumptions"), type: "textarea", required: true },
    ],
    initial: { currency: usualCurrency(forms) },
    // An unpicked leg arrives as an empty text and is sent as null, so the budget isn't tied to a
    // leg.
    build: ({ name, category, leg_id, amount = "", currency = "", assumption }) => ({
      name,
      category,
      leg_id: leg_id || null,
      amount_minor: toMinor(amount, currency),
      currency,
      assumption,
    }),
  };
}
