/*
 * Checks the specifications that the money forms are drawn from, and the rules for payments beside
 * them. Each form function takes the same context of records, model, client and day, mostly with
 * the record it concerns, and returns initial values, fields with their options and, for forms
 * with amounts, a build function. The tests read the options and call build with typed text, so
 * they cover what is offered and what is sent without drawing a form.
 */
import type { TravelOperationSpec } from "@renderer/travel/forms/travel-operation-spec";
import { billingContact, reconcile } from "@renderer/travel/money/account-forms";
import { budget, correction, define } from "@renderer/travel/money/charge-forms";
import { untrackedSources } from "@renderer/travel/money/charge-rules";
import { exceptionNames } from "@renderer/travel/money/ledger-names";
import type { MoneyForms } from "@renderer/travel/money/money-forms";
import { allocate, reverse } from "@renderer/travel/money/payment-forms";
import { paymentActions, paymentState, refundable, signedAmount } from "@renderer/travel/money/payment-rules";
import { t } from "@shared/i18n/translate";
import type { MoneyInvoice, MoneyObligation, TravelOperations } from "@shared/records/travel-operations";
import type { ZolModel } from "@shared/records/zol-model";
import { describe, expect, it } from "vitest";

const forms = (records: TravelOperations["records"] = {}, model: Partial<ZolModel> = {}): MoneyForms => ({
  t,
  records,
  model: { entities: [], label: "Harbour Travel", ...model } as unknown as ZolModel,
  trip: { id: "trip", client_id: "ana" },
  clientId: "ana",
  today: "2027-06-12",
});

/**
 * Gives undefined if the field is missing or has no options, so such a form fails the comparison
 * instead of passing as an empty list.
 */
const choices = ({ fields }: TravelOperationSpec, key: string) =>
  fields.find((field) => field.key === key)?.options?.map(({ value }) => value);

const charge = (currency: string) => ({ id: "charge", currency }) as unknown as MoneyObligation;

describe("a new charge", () => {
  const clients = {
    client: [
      { id: "ben", name: "Ben" },
      { id: "ana", name: "Ana" },
    ],
  };

  // The amounts are tried in turn, and only a missing one is passed over. A confirmed cost of 0 is
  // a real amount and must win over the 5 behind it, while null gives way to 12.50.
  it.each([
    [{ confirmed_cost: 0, amount: 5 }, "0"],
    [{ confirmed_cost: null, amount: "12.50" }, "12.50"],
    [{ expected: 7 }, "7"],
    [{}, ""],
  ])("starts from the first amount of %j", (source, amount) => {
    expect(define(forms(), { id: "x", ...source }, "trip_item").initial?.amount).toBe(amount);
  });

  it("starts from who pays whom, in a currency that there always is", () => {
    // Neither the fee nor the model names a currency here, so USD is the last resort. The payer is
    // looked up by the client's id; ben stands first in the list to show that the position doesn't
    // matter.
    const fee = define(forms(clients), { id: "fee", currency: "" }, "fee").initial;
    expect(fee).toMatchObject({ currency: "USD", route: "direct", payer: "Ana", payee: "Harbour Travel" });
    // The booking's own client wins over the trip's. Its payee stays empty, whereas a fee is paid
    // to the agency.
    const booking = define(forms(clients, { currency: "EUR" }), { id: "b", client_id: "ben" }, "trip_item");
    expect(booking.initial).toMatchObject({ currency: "EUR", payer: "Ben", payee: "" });
    // This client isn't among the records, so the name can come only from the fourth argument.
    const former = { id: "luis", name: "Luis" };
    const earlier = define(forms(clients), { id: "fee", client_id: "luis" }, "fee", former);
    expect(earlier.initial?.payer).toBe("Luis");
  });

  it("is sent in the smallest unit of its currency, or not at all", () => {
    const { build } = define(forms(), { id: "fee" }, "fee");
    const sent = (amount: string, currency: string) => build?.({ amount, currency }).amount_minor;
    // The number of decimals follows the currency: two for USD, three for KWD and none for JPY.
    expect([sent("10.50", "USD"), sent("1.234", "KWD"), sent("5000", "JPY")]).toEqual([1050, 1234, 5000]);
    // Half a yen can't be expressed in whole units. It must raise an error and not be rounded
    // without notice.
    expect(() => sent("10.5", "JPY")).toThrow();
  });
});

describe("a payment is allocated", () => {
  // Each record that must not be offered differs in one respect: its currency, its client, the
  // draft status or not being managed by the ledger. An invoice without a currency of its own does
  // fit a payment in EUR.
  const records = {
    money_obligation: [
      { id: "right", client_id: "ana", currency: "EUR" },
      { id: "dollars", client_id: "ana", currency: "USD" },
      { id: "of-ben", client_id: "ben", currency: "EUR" },
    ],
    invoice: [
      { id: "sent", client_id: "ana", ledger_managed: true, status: "sent", currency: null },
      { id: "in-yen", client_id: "ana", ledger_managed: true, status: "sent", currency: "JPY" },
      { id: "draft", client_id: "ana", ledger_managed: true, status: "draft", currency: null },
      { id: "legacy", client_id: "ana", ledger_managed: false, status: "sent", currency: null },
      { id: "to-ben", client_id: "ben", ledger_managed: true, status: "sent", currency: null },
    ],
    money_allocation: [
      { id: "a1", client_id: "ana", transaction_id: "paid", invoice_id: null },
      { id: "a2", client_id: "ana", transaction_id: "other", invoice_id: "sent" },
    ],
  };
  const payment = { id: "tx", client_id: "ana", currency: "EUR", kind: "client_receipt" };

  it("only to what the same client owes in the same currency", () => {
    const spec = allocate(forms(records), payment);
    expect(choices(spec, "obligation_id")).toEqual(["right"]);
    expect(choices(spec, "invoice_id")).toEqual(["sent"]);
    // In floating point 0.29 * 100 falls just short of 29, so cutting off the decimals would send
    // 28. An invoice left unchosen is sent as null, not as an empty string.
    expect(spec.build?.({ obligation_id: "right", amount: "0.29", invoice_id: "" })).toEqual({
      transaction_id: "tx",
      obligation_id: "right",
      amount_minor: 29,
      invoice_id: null,
    });
  });

  it("with two charges of one name told apart by their trips", () => {
    const owed = (id: string) => ({
      client_id: "ana",
      currency: "EUR",
      trip_id: id,
      id,
      amount_minor: 60_000,
    });
    const records = {
      trip: [
        { id: "peru", title: "Peru" },
        { id: "japan", title: "Japan" },
      ],
      money_obligation: [
        { ...owed("peru"), name: "Planning fee" },
        { ...owed("japan"), name: "Planning fee" },
        { ...owed("japan"), id: "hotel", name: "Hotel" },
      ],
    };
    // The trip and the amount are added just where a name occurs twice. Hotel is unique and keeps
    // its plain name, although it belongs to one of the same trips.
    const field = allocate(forms(records), payment).fields.find(({ key }) => key === "obligation_id");
    expect(field?.options).toEqual([
      { value: "peru", label: "Planning fee · Peru · €600.00" },
      { value: "japan", label: "Planning fee · Japan · €600.00" },
      { value: "hotel", label: "Hotel" },
    ]);
  });

  it("and a refund to what the refunded payment was for", () => {
    // The link runs from the refund's original_id to the transaction_id of the allocations, so a2,
    // which belongs to another payment, isn't offered.
    const spec = allocate(forms(records), { ...payment, kind: "refund", original_id: "paid" });
    expect(choices(spec, "original_allocation_id")).toEqual(["a1"]);
    const values = { obligation_id: "right", amount: "1", original_allocation_id: "a1" };
    expect(spec.build?.(values)).toMatchObject({ amount_minor: 100, original_allocation_id: "a1" });
  });

  it("or to an old balance, unless it's on an invoice", () => {
    const spec = reconcile(forms(records), { id: "old", client_id: "ana" } as unknown as MoneyInvoice);
    // The allocation a2 already names an invoice, which leaves a1.
    expect(choices(spec, "allocation_id")).toEqual(["a1"]);
  });
});

it("a correction keeps its sign, and names the charge on an invoice", () => {
  const entered = { amount: "-25.00", reason: "r", source: "s", date: "2027-06-12" };
  // A correction may lower a charge, so the minus has to survive the conversion, and zero is
  // accepted as well.
  const sent = correction(forms(), { obligation: charge("USD") }).build?.(entered);
  expect(sent).toMatchObject({ amount_minor: -2500, currency: "USD", obligation_id: "charge" });
  expect(correction(forms(), { obligation: charge("USD") }).build?.({ amount: "0" }).amount_minor).toBe(0);

  const invoice = { id: "inv", currency: "KWD" } as unknown as MoneyInvoice;
  const records = {
    money_obligation: [{ id: "on-it" }, { id: "elsewhere" }],
    money_invoice_line: [
      { id: "1", invoice_id: "inv", obligation_id: "on-it" },
      { id: "2", invoice_id: "other", obligation_id: "elsewhere" },
    ],
  };
  // Opened from an invoice, the form has no single charge to refer to, so one must be chosen from
  // the invoice's lines. The invoice's currency applies: 1.5 in KWD is 1500.
  const spec = correction(forms(records), { invoice });
  expect(choices(spec, "obligation_id")).toEqual(["on-it"]);
  expect(spec.build?.({ ...entered, amount: "1.5", obligation_id: "on-it" })).toMatchObject({
    amount_minor: 1500,
    invoice_id: "inv",
    obligation_id: "on-it",
  });
});

it("a correction says what is left now, also after somebody else's payment", () => {
  const opened = { ...charge("EUR"), name: "Valley Lodge", paid_minor: 0, remaining_minor: 9000 };
  const now = (paid_minor: number, remaining_minor: number) =>
    ({ money: { obligations: [{ ...opened, paid_minor, remaining_minor }] } }) as unknown as TravelOperations;
  // The subject is a function of the current operations and not a text fixed on opening. Called
  // again with newer figures, it finds the charge and tells what is left of it now.
  const { subject } = correction(forms(), { obligation: opened });
  expect(subject?.(now(0, 9000)).line).toBe("€0.00 paid · €90.00 remaining");
  expect(subject?.(now(5000, 4000))).toEqual({
    name: "Valley Lodge",
    line: "€50.00 paid · €40.00 remaining",
  });
});

it("a budget can be set where the model has no kinds of bookings", () => {
  expect(choices(budget(forms()), "category")).toEqual(["agency_fee"]);
  const values = {
    name: "n",
    category: "agency_fee",
    leg_id: "",
    amount: "1",
    currency: "EUR",
    assumption: "",
  };
  // A budget that belongs to no leg is sent with null in place of the empty choice.
  expect(budget(forms()).build?.(values)).toMatchObject({ leg_id: null, amount_minor: 100 });
});

it("forms without amounts send what was typed, for their record", () => {
  // This form's fields say nothing of the payment it reverses, so the id travels in extra.
  expect(reverse(forms(), { id: "tx" }).extra).toEqual({ transaction_id: "tx" });
  expect(billingContact(forms()).initial).toEqual({ name: "", email: "", source: "" });
});

// The last row replaces the id tx with gone, which is in the set of reversed payments. That
// outweighs its confirmed status and leaves nothing to offer. A refund can't be refunded again,
// and a reversal offers no action.
it.each([
  [{ kind: "client_receipt", status: "confirmed" }, "confirmed", ["allocate", "refund", "reverse"]],
  [{ kind: "refund", status: "confirmed" }, "confirmed", ["allocate", "reverse"]],
  [{ kind: "client_receipt", status: "pending" }, "pending", ["confirm"]],
  [{ kind: "reversal", status: "confirmed" }, "confirmed", []],
  [{ id: "gone", kind: "client_receipt", status: "confirmed" }, "reversed", []],
])("%j is %s and offers %j", (row, state, actions) => {
  const payment = { id: "tx", ...row };
  expect(paymentState(payment, new Set(["gone"]))).toBe(state);
  expect(paymentActions(payment, paymentState(payment, new Set(["gone"])))).toEqual(actions);
});

it("shows what was taken back below zero, and how much of a payment can still be refunded", () => {
  const row = (id: string, kind: string, original_id: string | null = null) => ({
    id,
    kind,
    original_id,
    amount_minor: id === "paid" ? 60_000 : 5000,
  });
  const payments = [
    row("paid", "client_receipt"),
    row("refund", "refund", "paid"),
    row("bounced", "refund", "paid"),
    row("refund-cancelled", "reversal", "bounced"),
    row("payment-cancelled", "reversal", "elsewhere"),
  ];
  const byId = new Map(payments.map((payment) => [payment.id, payment]));
  // A reversal takes the opposite sign of what it reverses: the cancelled refund counts as +5000.
  // The original of the last one isn't in the map, and it then counts as taken back, -5000.
  expect(payments.map((payment) => signedAmount(payment, byId))).toEqual([60_000, -5000, -5000, 5000, -5000]);
  // Two refunds of 5000 were made, but bounced is passed as reversed and no longer counts: 60_000
  // - 5000 = 55_000.
  expect(refundable(payments[0]!, payments, ["bounced"])).toBe(55_000);
});

it("names what has no name of its own by its amount, charge and day, and what doesn't add up by its kind", () => {
  const records = {
    money_obligation: [{ id: "lodge", name: "Valley Lodge", currency: "EUR" }],
    money_transaction: [{ id: "paid", name: "Deposit", currency: "EUR", date: "2027-04-02" }],
    money_allocation: [
      { id: "money_allocation-1", transaction_id: "paid", obligation_id: "lodge", amount_minor: 48_345 },
    ],
  };
  // An allocation has no name, so it is described by its amount, 48_345 cents, the name of its
  // charge and the day of its payment.
  const part = "€483.45 · Valley Lodge · 2027-04-02";
  const refund = { id: "r", kind: "refund", original_id: "paid", currency: "EUR" };
  const field = allocate(forms(records), refund).fields.find(({ key }) => key === "original_allocation_id");
  expect(field?.options).toEqual([{ value: "money_allocation-1", label: part }]);

  // Exceptions of one kind are gathered under it, and each id is looked up among the records. The
  // id gone isn't found, yet its kind stays in the result with an empty list, so the problem
  // itself isn't lost.
  const exceptions = [
    { kind: "over_allocated", id: "money_allocation-1" },
    { kind: "over_allocated", id: "paid" },
    { kind: "overpaid", id: "gone" },
  ];
  const money = { exceptions, obligations: [], invoices: [] } as unknown as TravelOperations["money"];
  expect([...exceptionNames(forms(records), money)]).toEqual([
    ["over allocated", [part, "Deposit"]],
    ["overpaid", []],
  ]);
});

it("lists what no charge was made for, by the kind of record", () => {
  // The booking and the fee share the id a on purpose. The charge names a through booking_id, so
  // it covers the booking alone, and the fee must still be listed.
  const records = {
    trip_item: [{ id: "a" }, { id: "b" }],
    fee: [{ id: "a" }],
    money_obligation: [{ id: "1", booking_id: "a", fee_id: null }],
  };
  expect(untrackedSources(records)).toEqual([
    { entity: "trip_item", source: { id: "b" } },
    { entity: "fee", source: { id: "a" } },
  ]);
});
