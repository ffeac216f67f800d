/*
 * Checks the rules that forms, charges and budgets share. Typed amounts become whole minor units
 * of their currency first, and payments, installments, billed time and budgets then count in those
 * units. Days are handled as plain calendar dates, so the time zone must not shift them. Where
 * input can't be taken exactly, toMinor and the payment and schedule values throw, while the
 * previews and cost sums return null instead of a partial result.
 */
import { destinationTitle } from "@renderer/intake/wizard/review-items";
import { valueText } from "@renderer/records/display-value";
import type { FlatRow, MoneyObligation } from "@shared/records/travel-operations";
import { compareBudget } from "@shared/travel/budget-comparison";
import { type InstallmentDraft, scheduleTotals, scheduleValues } from "@shared/travel/installment-schedule";
import { billingReviewText, internalCosts, timeBillingPreview } from "@shared/travel/time-billing";
import { type PaymentDraft, paymentValues } from "@shared/travel/travel-payment-draft";
import { dayShift, minorText, rowOptions, toMinor, tripOptions } from "@shared/travel/travel-values";
import { dayText } from "@shared/util/day-text";
import { recordReference } from "@test/support/records/records";
import { afterEach, describe, expect, it, vi } from "vitest";

// The time zone stubbed for the days below would otherwise stay set for the tests that follow.
afterEach(() => vi.unstubAllEnvs());

describe("amounts", () => {
  // The currency decides the number of decimals: three for KWD, none for JPY. Several amounts
  // can't be multiplied exactly in floating point: 0.29 × 100 gives 28.999999999999996, and
  // cutting that off would lose a cent.
  it.each([
    ["12.30", "USD", 1230],
    ["1.005", "KWD", 1005],
    ["250", "RSD", 250],
    ["1200", "JPY", 1200],
    [" -0.29 ", "EUR", -29],
    ["1.1", "usd", 110],
    ["16882392.44", "USD", 1_688_239_244],
    ["1048691.924", "KWD", 1_048_691_924],
  ])("turns %s %s into %i", (text, currency, minor) => {
    expect(toMinor(text, currency)).toBe(minor);
  });

  // More decimals than the currency has are refused and not rounded, even if they are zeros: 1.200
  // and 80.000 may be meant as thousands. A comma, an exponent and a code of four letters are
  // refused too.
  it.each([
    ["0.001", "USD"],
    ["1.5", "JPY"],
    ["1.0001", "KWD"],
    ["16882392.445", "USD"],
    [" ", "USD"],
    ["12,30", "EUR"],
    ["1.200", "EUR"],
    ["80.000", "JPY"],
    ["1e300", "EUR"],
    ["1", "EURO"],
  ])("refuses %s %s", (text, currency) => {
    expect(() => toMinor(text, currency)).toThrow();
  });

  it("shows every amount, whatever its currency is called", () => {
    // The same 123450 is divided by 100 for USD, by 1 for JPY and by 1000 for KWD. A name that is
    // no currency code is put behind the amount, which is then divided by 100, instead of making
    // the formatting fail.
    const shown = [
      ["USD", "$1,234.50"],
      ["JPY", "¥123,450"],
      ["KWD", "KWD\u00a0123.450"],
      ["euros", "1,234.5 euros"],
      ["", "1,234.5"],
    ];
    for (const [currency, text] of shown) expect(minorText(123_450, currency!, "en")).toBe(text);
  });
});

// The first two zones lie 14 hours ahead of UTC and 11 behind it, where a date read as midnight in
// UTC or in local time easily slips to its neighbor. In Vienna, 28 March 2027 has only 23 hours.
it.each(["Pacific/Kiritimati", "Pacific/Pago_Pago", "Europe/Vienna"])("keeps days right in %s", (zone) => {
  vi.stubEnv("TZ", zone);
  expect(dayShift("2027-03-28", 1)).toBe("2027-03-29");
  expect(dayShift("2028-03-01", -1)).toBe("2028-02-29");
  expect(dayText("2027-03-28", "en")).toBe("Mar 28, 2027");
  // Showing a text that is no date gives it back unchanged, but counting from it throws, since
  // there is no day to count from.
  expect(dayText("soon", "en")).toBe("soon");
  expect(() => dayShift("soon", 1)).toThrow();
});

it("names a row by the first text it has", () => {
  // An empty name is passed over for the title, a number will do as text, and the id is the last
  // resort.
  const rows = [{ id: "a", name: "", title: "Title" }, { id: "b", number: 7 }, { id: "c" }];
  expect(rowOptions(rows).map(({ label }) => label)).toEqual(["Title", "7", "c"]);
});

it("calls a trip by its title, without its id, in forms, links and imports", () => {
  // The stored title begins with the trip's own id and ends with a raw date. The id is cut off and
  // the date written out.
  const stored = "trip-1 · Rivera · Kyoto · 2027-04-02";
  const shown = "Rivera · Kyoto · Apr 2, 2027";
  const trips = [{ id: "trip-1", title: stored }];
  expect(tripOptions(trips)).toEqual([{ value: "trip-1", label: shown }]);
  const reference = recordReference("trip", "trip-1");
  const booking = { values: {}, references: { trip_id: { reference, title: stored } } };
  expect(valueText(booking, "trip_id")).toBe(shown);
  const found = {
    kind: "shared" as const,
    reference,
    revision: "1",
    title: `${stored} · Rivera family · Kyoto`,
  };
  // The words added to the title repeat Kyoto, which is shown once, while Rivera family stays
  // because it isn't the same as Rivera.
  expect(destinationTitle(found)).toBe(`${shown} · Rivera family`);
});

describe("a payment", () => {
  const draft: PaymentDraft = {
    client_id: "client",
    name: " Deposit ",
    kind: "client_receipt",
    amount: "12.30",
    currency: "USD",
    date: "2027-04-02",
    status: "confirmed",
    method: " Bank transfer ",
    method_id: "",
    source: "Statement",
    external_reference: "R-1",
    payer: "Ana",
    payee: "Agency",
  };
  const card = { id: "card", client_id: "client", brand: "Visa", last_four: "4242", archived: false };
  // Only the first card may be used for the payment: the second is archived and the third belongs
  // to another client.
  const references: FlatRow[] = [
    card,
    { ...card, id: "old", archived: true },
    { ...card, id: "foreign", client_id: "x" },
  ];
  const valuesOf = (changes: Partial<PaymentDraft>, refund?: FlatRow) =>
    paymentValues({ ...draft, ...changes }, references, "trip", refund);

  it("carries what was typed", () => {
    expect(valuesOf({})).toEqual({
      name: "Deposit",
      client_id: "client",
      trip_id: "trip",
      kind: "client_receipt",
      amount_minor: 1230,
      currency: "USD",
      date: "2027-04-02",
      payer: "Ana",
      payee: "Agency",
      status: "confirmed",
      method: "Bank transfer",
      method_id: null,
      source: "Statement",
      external_reference: "R-1",
    });
    // A retainer isn't tied to a trip. With a payment to refund, the typed kind gives way to
    // refund, the trip is kept, and original_id points to what is paid back.
    expect(valuesOf({ kind: "retainer" }).trip_id).toBeNull();
    expect(valuesOf({ kind: "retainer" }, { id: "paid" })).toMatchObject({
      kind: "refund",
      trip_id: "trip",
      original_id: "paid",
    });
    // A chosen card writes the method itself, from its brand and last four digits, so the full
    // number typed beside it is neither sent nor a reason to refuse.
    const byCard = valuesOf({ method_id: "card", method: "4242 4242 4242 4242" });
    expect(byCard).toMatchObject({ method_id: "card", method: "Visa ···· 4242" });
    // Payer and payee are compared with their case: ana differs from Ana. With spaces around it,
    // Ana is the same once trimmed, and is refused below.
    expect(valuesOf({ payee: "ana" }).payee).toBe("ana");
  });

  // A method that holds a whole card number must not be stored, be it in one run or parted by
  // spaces or hyphens. A run of 20 digits is refused as well.
  it.each([
    { amount: "0" },
    { amount: "-1" },
    { amount: "0.001" },
    { currency: "US" },
    { payee: " Ana " },
    { method_id: "old" },
    { method_id: "foreign" },
    { method: "Visa 4242424242424242" },
    { method: "4242 4242 4242 4242" },
    { method: "4242-4242-4242-4242" },
    { method: "12345678901234567890" },
  ])("is refused with %o", (changes) => {
    expect(() => valuesOf(changes)).toThrow();
  });

  // Four digits, a run of 11 and two groups of six with a double space between them are let
  // through, so that cheque numbers and the like can be written down.
  it.each(["Visa ending 4242", "Cheque 12345678901", "424242  424242"])("may be made by %s", (method) => {
    expect(valuesOf({ method }).method).toBe(method);
  });
});

describe("recorded time", () => {
  const entry = {
    id: "e1",
    revision: 3,
    trip_id: "t1",
    client_id: "c1",
    status: "logged",
    classification: "hourly_billable",
    billing_obligation_id: null,
    duration_seconds: 61,
    rate_minor: 15_000,
    currency: "EUR",
  };
  const preview = (changes: object, rounding = 1) =>
    timeBillingPreview([{ ...entry, ...changes }], rounding)?.entries[0];

  // Time is rounded up to full steps, and the hourly rate is then taken for those minutes: 3601
  // seconds make 75 minutes by steps of 15, and 6000 × 75 / 60 = 7500. The amount is rounded to
  // the nearest unit, 1.5 to 2 and 33.33 to 33. In the last row, rate times minutes is beyond what
  // a number holds exactly, and the result must still be exact.
  it.each([
    [61, 1, 15_000, 2, 500],
    [3601, 15, 6000, 75, 7500],
    [1, 6, 1000, 6, 100],
    [120, 1, 1000, 2, 33],
    [60, 1, 90, 1, 2],
    [420, 1, 1000, 7, 117],
    [3600, 60, 9_007_199_254_740_991, 60, 9_007_199_254_740_991],
  ])("bills %i seconds by steps of %i", (duration_seconds, step, rate_minor, minutes, amount) => {
    expect(preview({ duration_seconds, rate_minor }, step)).toMatchObject({
      billing_minutes: minutes,
      amount_minor: amount,
    });
  });

  it("reads the minutes of older entries", () => {
    const older = preview({ duration_seconds: null, minutes: 0.57 });
    // 0.57 × 60 isn't a round number in floating point, and the raw seconds keep it as it is; only
    // the billed minutes are rounded.
    expect(older).toMatchObject({ raw_seconds: 34.199999999999996, billing_minutes: 1 });
  });

  it("bills nothing unless all of it can be billed together", () => {
    // Each change is made to a second entry beside a good one. Null for both shows that the good
    // one isn't billed alone, and a trip or currency is wrong here merely by differing from the
    // first entry's.
    const refused = [
      { billing_obligation_id: "charge" },
      { classification: "needs_review" },
      { rate_minor: null },
      { trip_id: "t2" },
      { client_id: null },
      { currency: "USD" },
      { duration_seconds: 0 },
    ];
    for (const changes of refused) {
      expect(timeBillingPreview([entry, { ...entry, id: "e2", ...changes }], 1)).toBeNull();
    }
    // Steps have to be whole minutes from 1 to 60.
    for (const rounding of [0, 61, 2.5]) expect(timeBillingPreview([entry], rounding)).toBeNull();
    expect(timeBillingPreview([], 1)).toBeNull();
  });

  // The text is compared character by character, so the order of the keys and the lack of spaces
  // matter. A missing revision is left out of it and not written as null.
  it("is reviewed in a text that the service can write too", () => {
    const { revision: _none, ...unrevised } = entry;
    const textOf = (row: FlatRow) => billingReviewText(timeBillingPreview([row], 1)!, 1);
    const rest = '"trip_id":"t1","client_id":"c1","raw_seconds":61,"billing_minutes":2,"rate_minor":15000';
    const end = '"currency":"EUR","amount_minor":500}],"rounding":1}';
    expect(textOf(entry)).toBe(`{"entries":[{"id":"e1","revision":3,${rest},${end}`);
    expect(textOf(unrevised)).toBe(`{"entries":[{"id":"e1",${rest},${end}`);
  });

  it("costs what its latest corrections say, or isn't known", () => {
    const row = { id: "a", currency: "EUR", duration_seconds: 1800, internal_rate_minor: 333 };
    // The correction has no seconds and so counts by its one minute: 333 / 60 = 5.55, rounded to
    // 6. It replaces the 167 of the row it corrects (half an hour at 333, or 166.5) and isn't
    // added to it.
    const correction = { ...row, id: "b", correction_of: "a", minutes: 1, duration_seconds: null };
    expect(internalCosts([row])?.get("EUR")).toBe(167);
    expect(internalCosts([row, correction])?.get("EUR")).toBe(6);
    // One unknown cost makes the whole result null, even for EUR, where the cost is known.
    expect(internalCosts([row, { ...row, id: "c", currency: "USD", internal_rate_minor: null }])).toBeNull();
  });
});

describe("a charge in installments", () => {
  const charge = (total_minor: number, currency = "USD") =>
    ({ id: "charge", total_minor, currency }) as MoneyObligation;
  const rows = (...amounts: string[]): InstallmentDraft[] =>
    amounts.map((amount) => ({ name: "Part", due_date: "2027-04-02", amount }));

  it("is complete when they add up to it", () => {
    const isComplete = (amounts: string[], total: number, mode: "amount" | "percentage" = "amount") =>
      scheduleTotals(rows(...amounts), mode, charge(total)).isComplete;
    expect(isComplete(["300", "300", "300"], 90_000)).toBe(true);
    expect(isComplete(["300", "300", "299.99"], 90_000)).toBe(false);
    // Added as floating point numbers, these would give 0.30000000000000004 and miss the 30 cents.
    expect(isComplete(["0.1", "0.2"], 30)).toBe(true);
    // Percentages have to reach exactly 100, however small the charge is; 99.99 isn't enough.
    expect(isComplete(["33.33", "33.33", "33.34"], 5, "percentage")).toBe(true);
    expect(isComplete(["33.33", "33.33", "33.33"], 5, "percentage")).toBe(false);
    // The sum would be right, 400 - 100 = 300, but a negative installment is not accepted. No
    // installments at all don't make a complete schedule either, even for a charge of 0.
    expect(isComplete(["400", "-100"], 30_000)).toBe(false);
    expect(isComplete([], 0)).toBe(false);
  });

  it("is sent exactly", () => {
    const parts = scheduleValues(rows("33.33", "66.67"), "percentage", charge(5)).installments;
    // Percentages are sent as whole basis points, hundredths of a percent, so no fraction is lost
    // on the way.
    expect(parts.map((part) => "basis_points" in part && part.basis_points)).toEqual([3333, 6667]);
    // 1.5 and 1.5 add up to 3, but there is no half yen, so each part has to be checked and not
    // just the sum.
    expect(() => scheduleValues(rows("1.5", "1.5"), "amount", charge(3, "JPY"))).toThrow("invalid");
  });
});

it("compares a budget with the charges of its bookings", () => {
  const records = {
    trip_item: [
      { id: "inn", kind: "lodging", trip_leg_id: "north", status: "confirmed" },
      { id: "hut", kind: "lodging", trip_leg_id: "south", status: null },
      { id: "tent", kind: "lodging", trip_leg_id: "north", status: "planned" },
      { id: "cave", kind: "lodging", trip_leg_id: "north", status: "planned" },
      { id: "boat", kind: "lodging", trip_leg_id: "north", status: "cancelled" },
      { id: "barn", kind: "lodging", trip_leg_id: "north", status: "dropped" },
    ],
  };
  const charge = (booking_id: string | null, currency: string, category = "lodging") =>
    ({
      id: "x",
      booking_id,
      currency,
      category,
      total_minor: 1000,
      paid_minor: 400,
    }) as unknown as MoneyObligation;
  const charges = [
    charge("inn", "EUR"),
    charge("hut", "EUR"),
    charge("tent", "USD"),
    charge(null, "EUR", "agency_fee"),
  ];
  const compare = (category: string, leg_id: string | null) =>
    compareBudget({ id: "b", category, leg_id, currency: "EUR", amount_minor: 1500 }, records, charges);
  // Of the bookings in the north, only inn is charged in EUR: 1500 - 1000 leaves a variance of
  // 500, and 1000 - 400 is still to be paid. The charge in USD isn't added, as amounts in
  // different currencies have no common sum.
  expect(compare("lodging", "north")).toEqual({
    agreed: 1000,
    paid: 400,
    variance: 500,
    remaining: 600,
    untracked: 1,
  });
  // Without a leg the budget covers both, so hut counts as well: 1500 - 2000 = -500, and a
  // negative variance means too much was agreed.
  expect(compare("lodging", null)).toMatchObject({ agreed: 2000, variance: -500 });
  // The fee has no booking and therefore no leg, yet it counts for a budget of the north.
  expect(compare("agency_fee", "north")).toMatchObject({ agreed: 1000, untracked: 0 });
});
