/*
 * Checks two answers to a refused request: whether it may be entered again unchanged, and how its
 * content reads as plain text. The first test passes actions and values to canEnterAgain. The
 * second runs enteredText over a table of requests and compares the complete text, line by line
 * and in order. Ids in a request are looked up in the state or in the list of places, so the
 * fixtures hold a name for each id whose name is expected.
 */
import { canEnterAgain } from "@renderer/records/operations/enter-again";
import { enteredText } from "@renderer/records/operations/entered-text";
import { t } from "@shared/i18n/translate";
import type { PendingOperation } from "@shared/records/pending-writes";
import type { OperationAction, OperationState } from "@shared/records/zol-operations";
import { expect, test } from "vitest";

/**
 * The cast lets a request consist of its kind, action and values, which is all that these tests
 * supply.
 */
const request = (action: OperationAction, values: Record<string, unknown>) =>
  ({ kind: "operation", input: { action, values } }) as PendingOperation;

test("only what adds something is entered again as it is", () => {
  const offered = (action: OperationAction, values = {}) => canEnterAgain(request(action, values));
  expect([offered("record-payment"), offered("log-activity"), offered("save-time")]).toEqual([
    true,
    true,
    true,
  ]);
  // An id in the values turns save-time from adding an entry into changing one, so the same action
  // that was offered above is not offered here.
  expect([offered("save"), offered("save-fee"), offered("save-time", { id: "entry" })]).toEqual([
    false,
    false,
    false,
  ]);
  // An empty itemId counts as no item, so the request still adds something. With "a" it refers to
  // an existing item and is not offered.
  expect([offered("add-item", { itemId: "" }), offered("add-item", { itemId: "a" })]).toEqual([true, false]);
});

// Units are converted for the reader: 5400 seconds become 90 minutes, and 30125 minor units become
// KWD 30.125, because that currency has three decimals. The currency is absent from the request
// and comes from the charge it names.
test.each([
  [
    "a brief",
    request("save", { sections: [{ label: "Background", text: "Since 2019.\nTwo children." }] }),
    ["Background: Since 2019.", "Two children."],
  ],
  [
    "a schedule in the currency of its charge",
    request("schedule-obligation", {
      obligation_id: "dinner",
      installments: [{ name: "Deposit", due_date: "2027-01-10", amount_minor: 30_125 }],
    }),
    ["Charge: Dinner", "Deposit: 2027-01-10 · KWD 30.125"],
  ],
  [
    "a time entry",
    request("save-time", { id: "e", title: "Call", duration_seconds: 5400, classification: "needs_review" }),
    ["Description: Call", "Minutes: 90", "Classification: needs review"],
  ],
  [
    "another time for a booking, with its name",
    request("propose", { orderId: "o", itemId: "lodge", date: "2027-01-21", time: "16:30" }),
    ["Arrangement: Valley Lodge", "Date: 2027-01-21", "Time: 16:30"],
  ],
  [
    "an item of the plan, with its leg",
    request("add-item", { itemId: "dinner", legId: "lima", name: "Late dinner" }),
    ["Arrangement: Dinner", "Route leg: Lima", "Name: Late dinner"],
  ],
  [
    "a route, with its places",
    request("edit-setup", {
      rows: [{ key: "a", destinationId: "place-lima", start: "2027-01-21", notes: "" }],
    }),
    ["Lima · 2027-01-21"],
  ],
])("the whole of %s is there to be taken over", (_name, refused, lines) => {
  // The id "dinner" also occurs among the trip's order changes below, so the state that is passed
  // decides whether it is read as a charge or as an arrangement.
  const records = { money_obligation: [{ id: "dinner", name: "Dinner", currency: "KWD" }] };
  const money = { kind: "travel-operations", data: { operations: { records } } };
  const trip = {
    kind: "trip",
    data: { orders: [{ changes: [{ id: "dinner", title: "Dinner" }] }] },
    observed: { items: [{ id: "lodge", title: "Valley Lodge" }], route: [{ id: "lima", label: "Lima" }] },
  };
  // Requests with an itemId get the trip and the others get the money state. The route request has
  // no itemId, so its place name can come only from the list passed as the last argument.
  const state = ("itemId" in refused.input.values ? trip : money) as unknown as OperationState;
  // Currency formatting puts a no-break space between code and amount. It is replaced so that the
  // expected lines can be written with ordinary spaces.
  expect(
    enteredText(refused, state, t, "en", [{ id: "place-lima", name: "Lima" }]).replaceAll("\u00a0", " "),
  ).toBe(lines.join("\n"));
});
