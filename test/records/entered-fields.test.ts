/*
 * Types a distinct number into the text fields of each form in the table, turns the filled form
 * into the values it would send, and checks that the text made from a refused request still
 * contains those numbers. Forms described by a field list go through filledForm, and forms that
 * keep a draft object go through filledDraft. Both return the same pair, what was typed and what
 * was sent, so one test body serves the whole table. A field that a form drops on its way to the
 * values, or that enteredText leaves out, makes its row fail.
 */
import { enteredText } from "@renderer/records/operations/entered-text";
import type { TravelOperationSpec } from "@renderer/travel/forms/travel-operation-spec";
import { billingContact, issue, reconcile } from "@renderer/travel/money/account-forms";
import { feeToSend, openingFee } from "@renderer/travel/money/commercial/fee-form";
import { invoiceValues, openingInvoice } from "@renderer/travel/money/dialogs/invoice-form";
import { confirm } from "@renderer/travel/money/payment-forms";
import { decisionForm } from "@renderer/travel/pack/decision-forms";
import { initialValues, sentValues, type TripActionSubject } from "@renderer/travel/plan/trip-action-rules";
import { initialItem, itemValues } from "@renderer/travel/plan/trip-item-draft";
import { enterTime } from "@renderer/travel/time/time-forms";
import { t } from "@shared/i18n/translate";
import type { PendingOperation } from "@shared/records/pending-writes";
import type { MoneyInvoice } from "@shared/records/travel-operations";
import type { ZolModel } from "@shared/records/zol-model";
import type { ZolRecord } from "@shared/records/zol-record";
import type { TimeEntry } from "@shared/travel/time-billing";
import { tripOperationState } from "@test/support/records/trip-state";
import { expect, test } from "vitest";

/**
 * An empty entity list and a currency are the whole model here, so the forms in the table have to
 * open without any entity definitions.
 */
const model = { entities: [], currency: "USD" } as unknown as ZolModel;
const forms = { t, records: {}, model, clientId: "ana", tripId: "peru", day: "", today: "" };
const invoice = { id: "invoice" } as MoneyInvoice;
const trip = tripOperationState();
const [order] = trip.data.orders;
/**
 * The step form is opened on the first task of the first order in the shared trip state. That same
 * state is later passed to enteredText.
 */
const subject: TripActionSubject = { initial: trip, action: "propose", order, task: order?.tasks[0] };

interface Filled {
  typed: Record<string, string>;
  values: Record<string, unknown> | undefined;
}

/** A form in which every field that is typed into has an answer of its own. What is chosen has none. */
function filledForm({ fields, initial, build, extra }: TravelOperationSpec): Filled {
  // A select field and the currency keep their initial value, because an invented number would not
  // be a valid choice there.
  const isTyped = ({ key, type }: (typeof fields)[number]) => type !== "select" && key !== "currency";
  // The index counts after the filter, so the first typed field gets "101", the second "102" and
  // so on. Equal length matters: with "1" and "10", finding the second would also seem to prove
  // the first.
  const answers = fields.filter(isTyped).map(({ key }, at) => [key, String(at + 101)]);
  const typed = Object.fromEntries(answers);
  const all = { ...initial, ...typed };
  // A form with its own build function decides what is sent. Without one, the extra values are
  // laid over the answers and win where keys coincide.
  return { typed, values: build ? build(all) : { ...all, ...extra } };
}

/** A form with a draft of its own, in which each text that is empty at first has an answer of its own. */
function filledDraft<Draft extends object>(
  draft: Draft,
  valuesOf: (draft: Draft) => Filled["values"],
): Filled {
  // Only an exact empty string counts as a field to type into, so the caller steers the choice.
  // The plan item presets kind and legId to keep them out, while the plan step blanks its date,
  // time, reason and working times to bring them in.
  const empty = Object.keys(draft).filter((key) => draft[key as keyof Draft] === "");
  const typed = Object.fromEntries(empty.map((key, at) => [key, String(at + 101)]));
  return { typed, values: valuesOf({ ...draft, ...typed }) };
}

test.each<[form: string, Filled]>([
  [
    "a time entry",
    filledForm(enterTime(forms, { entry: { id: "entry", status: "logged" } as unknown as TimeEntry })),
  ],
  ["a decision", filledForm(decisionForm(t, { id: "decision" }))],
  ["a billing contact", filledForm(billingContact(forms))],
  ["an invoice that went out", filledForm(issue(forms, invoice))],
  ["an old invoice", filledForm(reconcile(forms, invoice))],
  ["a payment that has come", filledForm(confirm(forms, { id: "payment" }))],
  ["an invoice", filledDraft(openingInvoice("ana", undefined, model), invoiceValues)],
  [
    "a fee",
    filledDraft(openingFee({ model, trip: { values: {} } as ZolRecord, fee: null }), (fee) => ({
      fee: feeToSend(t, fee, ""),
    })),
  ],
  [
    "an item of the plan",
    filledDraft({ ...initialItem({ initial: trip }), kind: "lodging", legId: "leg" }, (item) =>
      itemValues(item, { initial: trip }, t),
    ),
  ],
  [
    "a step of the plan",
    filledDraft(
      { ...initialValues(subject), date: "", time: "", reason: "", workStart: "", workEnd: "" },
      (values) => sentValues(subject, values, []),
    ),
  ],
])(
  "all that was typed into the form of %s can be taken over when it is refused",
  (_form, { typed, values }) => {
    // The request carries nothing but its values, so the text cannot depend on an action or a
    // request id here.
    const text = enteredText({ input: { values } } as unknown as PendingOperation, trip, t, "en");
    // Comparing the list of missing keys with an empty list makes a failure name the fields that
    // were lost, which a plain true or false would not.
    expect(Object.keys(typed).filter((key) => !text.includes(typed[key] ?? ""))).toEqual([]);
  },
);
