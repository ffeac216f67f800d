/*
 * Checks the form logic behind the money dialogs without rendering them. A dialog's draft is
 * opened from what is already known, changed by functions that return new values for it, tested
 * for completeness and at last turned into the values to send. Drafts hold amounts as typed text,
 * while charges and totals count in the smallest unit of the currency. The tests share one agency
 * working in EUR, two clients and one document.
 */
import {
  contractValues,
  isContractIncomplete,
  openingContract,
} from "@renderer/travel/money/commercial/contract-form";
import {
  feeToSend,
  isFeeIncomplete,
  newPayment,
  openingFee,
  paymentTotals,
} from "@renderer/travel/money/commercial/fee-form";
import {
  addedCard,
  cardValues,
  EMPTY_CARD,
  isCardIncomplete,
} from "@renderer/travel/money/dialogs/card-form";
import {
  invoiceableCharges,
  invoiceClients,
  invoicedPart,
  invoiceValues,
  openingInvoice,
  withCharge,
} from "@renderer/travel/money/dialogs/invoice-form";
import {
  chosenFlow,
  isPaymentIncomplete,
  openingPayment,
  withClient,
  withFlow,
} from "@renderer/travel/money/dialogs/payment-form";
import { t } from "@shared/i18n/translate";
import type { MoneyInvoice, MoneyObligation, TravelOperations } from "@shared/records/travel-operations";
import type { ContractEvent, FeeHistoryEvent } from "@shared/records/trip-operation-state";
import type { ZolModel } from "@shared/records/zol-model";
import type { TravelOperationsState } from "@shared/records/zol-operations";
import type { ZolDocument, ZolRecord } from "@shared/records/zol-record";
import {
  commercialHistory,
  contractStatus,
  isFeeLocked,
  latestContractEvent,
  type TripFee,
} from "@shared/travel/trip-commercial";
import { recordReference } from "@test/support/records/records";
import { afterEach, describe, expect, it, vi } from "vitest";

// The contract tests set the TZ variable. Without this reset, tests that run after them would read
// local times in a foreign zone.
afterEach(() => vi.unstubAllEnvs());

const model = { label: "Agency", currency: "EUR", entities: [] } as unknown as ZolModel;
const clients = [
  { id: "ana", name: "Ana" },
  { id: "ben", name: "Ben" },
];
/**
 * The excerpt is longer than the 2000 characters that a contract's note takes over from it, so the
 * cut can be observed.
 */
const document = {
  reference: recordReference("file", "file-1"),
  name: "terms.txt",
  excerpt: "x".repeat(3000),
  mime: "text/plain",
} as ZolDocument;

describe("a payment", () => {
  const paid = { id: "paid", client_id: "ana", currency: "JPY", payer: "Ana", payee: "Agency" };
  const open = (subject: object) =>
    openingPayment({ clientId: "ana", ...subject }, model, clients, "2027-04-02");

  it("opens as what it is for", () => {
    expect(open({})).toMatchObject({
      kind: "client_receipt",
      payer: "Ana",
      payee: "Agency",
      currency: "EUR",
    });
    // A refund turns payer and payee round and keeps the currency of the payment it returns, JPY
    // here, instead of the agency's EUR.
    expect(open({ refund: paid })).toMatchObject({
      kind: "refund",
      name: "",
      payer: "Agency",
      payee: "Ana",
      currency: "JPY",
    });
    // With no client chosen, the payer stays empty instead of falling back to one from the list.
    expect(open({ fee: { id: "fee", name: "Planning" }, clientId: "" })).toMatchObject({
      kind: "fee_receipt",
      name: "Planning",
      client_id: "",
      payer: "",
    });
    // Agreed before the trip got another client.
    expect(open({ fee: { id: "fee", client_id: "ben" } })).toMatchObject({ client_id: "ben", payer: "Ben" });
  });

  // A flow fills in just the side it knows. The client pays a supplier directly, so the payee is
  // left open; a commission comes to the agency, so the payer is left open.
  it("takes who pays whom from its flow", () => {
    expect(chosenFlow("direct_payment", "Ana", "Agency")).toMatchObject({ payer: "Ana", payee: "" });
    expect(chosenFlow("commission_receipt", "Ana", "Agency")).toMatchObject({ payer: "", payee: "Agency" });
  });

  it("keeps a typed payer by way of other flows, and a filled-in one follows the client", () => {
    const clients = ["Ana", "Luis"].map((name) => ({ id: name, name }));
    const draft = { ...open({}), client_id: "Ana", kind: "client_receipt" } as const;
    // Takes a draft through a flow that empties the payer, back to one where the client pays, and
    // then to another client. The payer is already blank in direct, so what withFlow returns must
    // also carry the typed name for the way back. Elena survives as typed, whereas Ana equals the
    // client's own name, counts as filled in and becomes Luis.
    const payerAfter = (payer: string) => {
      const direct = { ...draft, payer, ...withFlow({ ...draft, payer }, "supplier_disbursement", "Ana") };
      expect(direct.payer).toBe("");
      const back = {
        ...direct,
        ...withFlow({ ...direct, kind: "supplier_disbursement" }, "retainer", "Ana"),
      };
      return { ...back, ...withClient(back, "Luis", clients) }.payer;
    };
    expect(["Elena", "Ana"].map(payerAfter)).toEqual(["Elena", "Luis"]);
  });

  // The second argument tells whether a card is chosen, which replaces the typed method. A payee
  // of blanks counts as empty, even when everything else is there.
  it("needs a card or words for how it was paid", () => {
    const typed = { ...open({}), name: "Deposit", amount: "5", source: "Bank", external_reference: "R-1" };
    expect(isPaymentIncomplete(typed, false)).toBe(true);
    expect(isPaymentIncomplete(typed, true)).toBe(false);
    expect(isPaymentIncomplete({ ...typed, method: "Cash" }, false)).toBe(false);
    expect(isPaymentIncomplete({ ...typed, method: "Cash", payee: " " }, false)).toBe(true);
  });
});

describe("a card", () => {
  const withCards = (...ids: string[]) =>
    ({
      data: { operations: { records: { payment_reference: ids.map((id) => ({ id, client_id: "ana" })) } } },
    }) as unknown as TravelOperationsState;

  it("is known by its last four digits only", () => {
    const named = {
      name: "Card",
      cardholder: "Ana",
      brand: "Visa",
      provider: "Vault",
      authorization_source: "Form",
    };
    // The length alone isn't enough: "42 4" has four characters but only three digits.
    for (const [last_four, incomplete] of [
      ["4242", false],
      ["42 4", true],
      ["424", true],
    ] as const)
      expect(isCardIncomplete({ ...EMPTY_CARD, ...named, last_four })).toBe(incomplete);
    // Typed text becomes a number, and an expiry year left empty becomes null, not zero.
    expect(cardValues({ ...EMPTY_CARD, expiry_month: "4" }, "ana")).toMatchObject({
      expiry_month: 4,
      expiry_year: null,
      client_id: "ana",
    });
  });

  // The new card is found by comparing the client's cards before and after. Two new ones at once
  // leave the choice open, so none is picked, and a card of ana is no answer for luis.
  it("is chosen when the reply tells which one was added", () => {
    expect(addedCard(withCards("a"), withCards("a", "b"), "ana")?.id).toBe("b");
    expect(addedCard(withCards("a"), withCards("a", "b", "c"), "ana")).toBeUndefined();
    expect(addedCard(withCards("a"), withCards("a", "b"), "luis")).toBeUndefined();
  });
});

describe("an invoice", () => {
  // KWD has three decimals, so 61_250 stands for 61.250. An amount scaled by a fixed 100 would
  // fail in these tests.
  const charge = (id: string, fields: object = {}) =>
    ({ id, client_id: "ana", currency: "KWD", total_minor: 61_250, ...fields }) as unknown as MoneyObligation;

  it("bills charges of its client and currency, in the order of choice", () => {
    const draft = { ...openingInvoice("ana", undefined, model), currency: "KWD", number: "7" };
    // The last two charges each differ from the first in one respect, the commission category or
    // the currency, and either is enough to keep a charge off the invoice.
    const charges = [
      charge("a"),
      charge("b"),
      charge("c", { category: "commission" }),
      charge("d", { currency: "EUR" }),
    ];
    expect(invoiceableCharges(charges, draft).map(({ id }) => id)).toEqual(["a", "b"]);
    // The inner call adds b and its result becomes the lines that the outer call adds a to. The
    // order of choice is therefore b, a, the reverse of the list.
    const lines = withCharge({ ...draft, lines: withCharge(draft, charges[1]!, true) }, charges[0]!, true);
    expect(invoiceValues({ ...draft, lines })).toEqual({
      number: "7",
      client_id: "ana",
      due_date: null,
      currency: "KWD",
      lines: ["b", "a"].map((obligation_id) => ({ obligation_id, amount_minor: 61_250 })),
    });
    // An empty amount must stop the sending instead of passing as zero.
    expect(() => invoiceValues({ ...draft, lines: [{ obligation_id: "a", amount: "" }] })).toThrow();
  });

  it("can be for the trip's former client, whose charges stay theirs", () => {
    // The client luis is missing from the records and is known through charges alone, so the name
    // is put together from their payers. The recorded name Ana wins over the payer "Ana M.", and
    // house, which has just a commission, isn't offered.
    const obligations = [
      charge("a", { payer: "Ana M." }),
      charge("b", { client_id: "luis", payer: "Luis's aunt" }),
      charge("d", { client_id: "luis", payer: "Luis" }),
      charge("c", { client_id: "house", payer: "House", category: "commission" }),
    ];
    const operations = {
      records: { client: clients },
      money: { obligations },
    } as unknown as TravelOperations;
    expect(invoiceClients(operations)).toEqual([...clients, { id: "luis", name: "Luis's aunt, Luis" }]);
  });

  it("begins with what stands on no other one yet", () => {
    const draft = { ...openingInvoice("ana", undefined, model), currency: "KWD" };
    const line = { id: "l", obligation_id: "a", invoice_id: "i" };
    const invoices = [{ id: "i", number: "2027-1" }] as unknown as MoneyInvoice[];
    // Of 61_250 there are 60_000 billed already, which leaves 1_250, written as 1.25 in KWD.
    const part = invoicedPart(charge("a"), [{ ...line, amount_minor: 60_000 }], invoices);
    expect(part).toEqual({ numbers: ["2027-1"], minor: 60_000 });
    expect(withCharge(draft, charge("a"), true, part.minor)).toEqual([
      { obligation_id: "a", amount: "1.25" },
    ]);
    // A charge billed in full or beyond starts at 0 and not at a negative amount.
    for (const billed of [61_250, 70_000])
      expect(withCharge(draft, charge("a"), true, billed)[0]?.amount).toBe("0");
  });

  it("from before is only linked to its charges", () => {
    // An existing invoice brings its own client and number, which win over the trip's client. It
    // names no currency, so the agency's is used. What is sent holds just its id, the currency and
    // the lines, so the number and client aren't sent again.
    const legacy = { id: "old", number: "OLD-7", client_id: "luis" } as unknown as MoneyInvoice;
    const draft = openingInvoice("ana", legacy, model);
    expect(draft).toMatchObject({ client_id: "luis", number: "OLD-7", currency: "EUR" });
    expect(invoiceValues(draft, legacy)).toEqual({ invoice_id: "old", currency: "EUR", lines: [] });
  });
});

describe("the contract", () => {
  const event = (kind: string, at = "", id = kind) => ({ id, kind, at }) as ContractEvent;

  // A signature outweighs a sending whichever comes first in the list, and notes don't count as a
  // step.
  it.each([
    [["sent", "signed", "note"], "signed"],
    [["signed", "sent"], "signed"],
    [["note", "sent"], "sent"],
    [["note"], "unknown"],
  ])("with %j is %s", (kinds, status) => {
    expect(contractStatus(kinds.map((kind) => event(kind)))).toBe(status);
  });

  it("is where the latest such step has brought it, and its history mixes with the fees'", () => {
    // The chosen event has the earlier time of the two sendings but stands later in the list, so
    // the place in the list counts here and not the time. The history does go by time, newest
    // first, with the contract's event before the fee's when both are at 2.
    const events = [event("sent", "2", "first"), event("sent", "1", "last"), event("note", "4")];
    expect(latestContractEvent(events)?.id).toBe("last");
    expect(latestContractEvent([event("note")])).toBeUndefined();
    const fees = [{ id: "fee", kind: "added", at: "2" } as FeeHistoryEvent];
    expect(commercialHistory(events, fees).map(({ id }) => id)).toEqual(["note", "first", "fee", "last"]);
  });

  it("needs what proves the step", () => {
    const draft = { ...openingContract(undefined), note: " " };
    const file = (name: string) => [{ name, contentBase64: "" }];
    // Each row gives the kind of step, changes to the draft, the uploaded files, the type of the
    // linked document and whether the form is incomplete. A signature needs a suitable file,
    // either uploaded or linked, and the case of its extension doesn't matter. A sending needs a
    // time and either a method or a link; a note needs words that aren't blank.
    const cases: [ContractEvent["kind"], object, ReturnType<typeof file>, string | undefined, boolean][] = [
      ["signed", {}, file("contract.JPEG"), undefined, false],
      ["signed", {}, file("contract.eml"), "text/plain", true],
      ["signed", {}, [], "application/pdf", false],
      ["sent", {}, [], undefined, true],
      ["sent", { method: "portal" }, [], undefined, false],
      ["sent", { link: "https://mail.example" }, [], undefined, false],
      ["sent", { method: "portal", when: "" }, [], undefined, true],
      ["note", {}, [], undefined, true],
      ["note", { note: "Called" }, [], undefined, false],
    ];
    for (const [kind, changes, files, mime, expected] of cases) {
      const incomplete = isContractIncomplete(kind, { ...draft, ...changes }, files, { ...document, mime });
      expect(incomplete, JSON.stringify([kind, changes, files, mime])).toBe(expected);
    }
  });

  it.each([
    ["Pacific/Auckland", "2027-01-14T20:30:00.000Z"],
    ["America/Lima", "2027-01-15T14:30:00.000Z"],
  ])("happens at the user's time in %s", (zone, occurredAt) => {
    // The zone must be set before the Date is made, because a date and time without an offset is
    // read as local. In January Auckland is 13 hours ahead of UTC, so 09:30 is 20:30 on the day
    // before; Lima is 5 behind, which gives 14:30.
    vi.stubEnv("TZ", zone);
    const draft = openingContract(document, new Date("2027-01-15T09:30"));
    expect(draft.when).toBe("2027-01-15T09:30");
    expect(draft.note).toHaveLength(2000);
    expect(contractValues("sent", draft, [], document)).toMatchObject({
      occurredAt,
      attachmentIds: ["file-1"],
    });
  });
});

describe("a fee", () => {
  const trip = { values: { hourly_rate: 80 } } as unknown as ZolRecord;
  const fresh = openingFee({ model, trip, fee: null });
  const row = (values: object, id = "fee-1") =>
    ({ reference: recordReference("fee", id), title: "Planning", values }) as TripFee;

  it("opens with what is known", () => {
    expect(fresh).toMatchObject({ kind: "other", basis: "fixed", rate: "80", amount: "", installments: [] });
    // Payments are matched by fee_id, so the one that names x must not turn up in the form.
    const setup = {
      installments: [
        row({ fee_id: "fee-1", amount: 600, due_date: "2027-01-02" }, "part"),
        row({ fee_id: "x" }),
      ],
    } as never;
    const fee = row({ billing_basis: "fixed", amount: 1200, rate: null });
    expect(openingFee({ model, trip, setup, fee })).toMatchObject({
      key: "fee-1",
      description: "Planning",
      amount: "1200",
      installments: [{ key: "part", label: "Planning", amount: "600", due: "2027-01-02" }],
    });
  });

  // Besides a positive value, the amount needs plain notation: a part of a cent, an exponent and a
  // leading zero are refused, although Number would read them.
  it.each([
    ["0", true],
    ["0.001", true],
    ["1e3", true],
    ["012", true],
    ["0.5", false],
  ])("of %s is incomplete: %s", (amount, expected) => {
    expect(isFeeIncomplete({ ...fresh, description: "Planning", amount })).toBe(expected);
  });

  it("is paid at once unless it is split", () => {
    const fee = { ...fresh, key: "new", amount: "1200" };
    // A fixed fee without payments gets a single one for the whole amount when it is sent, with a
    // key derived from the fee's own.
    expect(feeToSend(t, fee, "2027-02-01").installments).toEqual([
      { key: "new-payment", label: "Payment 1", amount: "1200", due: "2027-02-01" },
    ]);
    const split = { ...fee, installments: [newPayment(t, fee, "2027-02-01")] };
    expect(split.installments).toMatchObject([{ amount: "1200", due: "2027-02-01" }]);
    // The first payment already covers the 1200, so the second starts with an empty amount and not
    // with a zero.
    expect(newPayment(t, split)).toMatchObject({ label: "Payment 2", amount: "" });
    // A fee that is already split is handed back as the same object, so its payments stay as
    // entered.
    expect(feeToSend(t, split, "2027-02-01")).toBe(split);
    expect(paymentTotals(split)).toEqual({ total: 120_000, missing: 0 });
    // 150_050 less the 120_000 planned leaves 30_050 missing.
    expect(paymentTotals({ ...split, amount: "1500.50" })).toEqual({ total: 120_000, missing: 30_050 });
    expect(feeToSend(t, { ...fee, basis: "hourly" }, "").installments).toEqual([]);
  });

  // Any one of these signs is enough to lock the fee. The last row shows that null and false
  // aren't taken for signs.
  it.each([
    [{ status: "invoiced" }, true],
    [{ status: "paid" }, true],
    [{ invoice_id: "7" }, true],
    [{ ledger_managed: true }, true],
    [{ status: "draft", invoice_id: null, ledger_managed: false }, false],
  ])("with %j is locked: %s", (values, expected) => {
    expect(isFeeLocked(row(values))).toBe(expected);
  });
});
