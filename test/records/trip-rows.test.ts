/*
 * Tests the money arithmetic and the row checks used while a trip is created. Amounts are read as
 * text into whole cents, split by percentages or into equal parts, and written back as text with
 * two decimals. The row factories give complete rows, so a case states only the fields that it is
 * about, and one table of cases runs all four handlers through operationIssues.
 */
import { type OperationIssue, operationIssues } from "@shared/records/operation-issues";
import {
  type FeeRow,
  type ItineraryRow,
  moneyCents,
  type OperationRow,
  type PersonRow,
  type RouteLegRow,
  renumbered,
  splitAmount,
  splitEqually,
  type TripHandler,
} from "@shared/records/trip-creation";
import { expect, test } from "vitest";

test("an amount is read to the cent, or not at all", () => {
  const cents = ["0", "0.5", "12.05", 12.5, "99999999999.99"].map(moneyCents);
  expect(cents).toEqual([0, 50, 1205, 1250, 9_999_999_999_999]);
  // There is one way to write an amount: no sign, separator, exponent, space or leading zero, at
  // least one digit on each side of a point, and two decimals at most. Eleven digits before the
  // point pass above, twelve don't.
  const refused = ["", "007", "1.", ".5", "-1", "1,000", "1e3", " 5", "12.345", "123456789012", null];
  expect(refused.map(moneyCents).filter((value) => value !== null)).toEqual([]);
});

test("shares lose no cent", () => {
  // Every share but the last is rounded down to the cent and the last takes what is left. 100.01
  // is 10,001 cents, half of which is 5,000.5, so the shares are 50.00 and 50.01. The 29 percent
  // case needs whole cents, because 0.29 * 100 is slightly less than 29 in floating point. An
  // unreadable amount, or percentages that don't add up to 100, give an empty text for each share.
  const shares: [string, number[], string[]][] = [
    ["10", [33, 33, 34], ["3.30", "3.30", "3.40"]],
    ["1.00", [29, 71], ["0.29", "0.71"]],
    ["100.01", [50, 50], ["50.00", "50.01"]],
    ["0.01", [50, 50], ["0.00", "0.01"]],
    ["99999999999.99", [100], ["99999999999.99"]],
    ["", [50, 50], ["", ""]],
    ["12.345", [100], [""]],
    ["100", [30, 30, 30], ["", "", ""]],
    ["100", [], []],
  ];
  for (const [amount, allocations, expected] of shares)
    expect(splitAmount(amount, allocations)).toEqual(expected);
  // Takes cents, not text: 10,000 divided by 3 is 3,333 with 1 left over, which goes to the last
  // part.
  expect(splitEqually(10_000, 3)).toEqual(["33.33", "33.33", "33.34"]);
});

const leg = (fields: Partial<RouteLegRow> = {}): RouteLegRow => ({
  key: "leg-1",
  destinationId: "lisbon",
  start: "",
  end: "",
  notes: "",
  ...fields,
});

/**
 * The key is made of the amount and the day, so payments within one fee need different amounts or
 * days to have different keys.
 */
const payment = (amount: string, due = "2027-05-01") => ({
  key: amount + due,
  label: "Deposit",
  amount,
  due,
});

test("a payment that is called by its place is called by the new one after another was removed", () => {
  const named = (...labels: string[]) =>
    labels.map((label, at) => ({ key: `${at}`, label, amount: "", due: "" }));
  const [first, ...left] = named("Payment 1", "Payment 2", "Payment 4", "Balance");
  // "Payment 2" stood second and now stands first, so it becomes "Payment 1". "Payment 4" stood
  // third, so its label wasn't its place and is kept like a name that the user chose, as is
  // "Balance".
  const after = renumbered([first!, ...left], left, (number) => `Payment ${number}`);
  expect(after.map(({ label }) => label)).toEqual(["Payment 1", "Payment 4", "Balance"]);
});

const fee = (fields: Partial<FeeRow> = {}): FeeRow => ({
  key: "fee-1",
  description: "Planning",
  kind: "other",
  basis: "fixed",
  amount: "100.00",
  rate: "",
  useDefault: true,
  estimatedHours: "",
  notes: "",
  installments: [payment("100")],
  ...fields,
});

const person = (fields: Partial<PersonRow> = {}): PersonRow => ({
  key: "person-1",
  existingId: null,
  name: "Ana",
  email: "",
  phone: "",
  role: "companion",
  involvement: "traveling",
  start: "",
  end: "",
  notes: "",
  scope: "all",
  legs: [],
  addToClient: false,
  clientRole: "unspecified",
  clientId: "",
  ...fields,
});

const idea = (fields: Partial<ItineraryRow> = {}): ItineraryRow => ({
  key: "idea-1",
  name: "Fado evening",
  kind: "activity",
  leg: "",
  date: "",
  time: "",
  ...fields,
});

const TRIP = { start_date: "2027-05-01", end_date: "2027-05-10", client_id: "rivera", hourly_rate: "80" };

type Values = Record<string, string | null>;
/**
 * The trip's values are optional. A case that leaves them out gets TRIP, while an empty object
 * means a trip without any values.
 */
type Case = [what: string, rows: OperationRow[], issues: OperationIssue[], trip?: Values];

/**
 * The Record type makes the compiler ask for cases for each handler. Where a case passes its own
 * trip values, it rules out another cause: 2027-02-30 is tried without trip dates, so it can't
 * fail for lying outside the trip. The installments of 33.33, 33.34 and 33.32 add up to 99.99, one
 * cent short of the fee. A start_date that is empty differs from one that is missing: only the
 * missing one raises "dates".
 */
const CASES: Record<TripHandler, Case[]> = {
  "trip-route": [
    ["no destination", [], ["destination"]],
    ["the whole trip in one leg", [leg({ start: "2027-05-01", end: "2027-05-10" })], []],
    ["a leg outside the trip", [leg({ start: "2027-04-30" })], ["destination"]],
    ["a leg that ends before it starts", [leg({ start: "2027-05-03", end: "2027-05-02" })], ["destination"]],
    ["a day that no calendar has", [leg({ start: "2027-02-30" })], ["destination"], {}],
    ["legs that share a key", [leg(), leg()], ["duplicate"]],
    ["an end without a start", [leg()], ["dates"], { end_date: "2027-05-10" }],
    ["an end before an empty start", [leg()], [], { start_date: "", end_date: "2027-05-10" }],
  ],
  "trip-fees": [
    ["a complete fee", [fee()], []],
    [
      "a cent too little",
      [fee({ installments: ["33.33", "33.34", "33.32"].map((a) => payment(a)) })],
      ["installments"],
    ],
    ["nothing to collect", [fee({ amount: "0", installments: [] })], ["installments"]],
    ["an installment without a day", [fee({ installments: [payment("100", "")] })], ["installments"]],
    ["a year of two digits", [fee({ installments: [payment("100", "0027-05-01")] })], ["installments"]],
    ["a fee without a name", [fee({ description: " " })], ["fee"]],
    ["the trip's rate", [fee({ basis: "hourly", installments: [] })], []],
    ["no rate", [fee({ basis: "hourly", installments: [] })], ["rate"], {}],
    ["an hourly fee with an installment", [fee({ basis: "hourly" })], ["rate"]],
    ["a trip without a fee, and with a rate of nothing", [], ["rate"], { hourly_rate: "0" }],
  ],
  "trip-people": [
    ["a new person", [person()], []],
    ["a person without a name", [person({ name: "" })], ["person"]],
    ["one person linked twice", ["a", "b"].map((key) => person({ key, existingId: "ana" })), ["person"]],
    ["a link to nobody", [person({ existingId: "" })], ["person"]],
    ["an address that is none", [person({ email: "ana@home" })], ["person"]],
    ["a year of two digits", [person({ start: "0027-05-01" })], ["person"]],
    ["part of the trip", [person({ scope: "selected", legs: ["leg-1"] })], []],
    ["a leg that has gone", [person({ scope: "selected", legs: ["leg-9"] })], ["assignment"]],
    ["another client's people", [person({ addToClient: true, clientId: "moreau" })], ["assignment"]],
    ["nobody's people", [person({ addToClient: true })], ["assignment"], {}],
  ],
  "trip-itinerary": [
    ["an idea without a day", [idea({ leg: "leg-1", time: "09:30" })], []],
    [
      "times that no clock shows",
      ["24:00", "9:30"].map((time) => idea({ key: time, time })),
      ["idea", "idea"],
    ],
    ["a year of two digits", [idea({ date: "0027-05-01" })], ["idea"]],
    ["an idea without a kind", [idea({ kind: "" })], ["idea"]],
    ["a leg that has gone", [idea({ leg: "leg-9" })], ["idea"]],
  ],
};

test.each(Object.entries(CASES) as [TripHandler, Case[]][])(
  "%s tells what its rows lack",
  (handler, cases) => {
    // The rows are checked against a trip with the single leg "leg-1", which is why "leg-9" counts
    // as gone. The case's name stays beside its issues so that a failed comparison shows which
    // case it was.
    const found = cases.map(([what, rows, , values = TRIP]) => [
      what,
      operationIssues(handler, rows, { values }, [leg()]),
    ]);
    expect(found).toEqual(cases.map(([what, , issues]) => [what, issues]));
  },
);
