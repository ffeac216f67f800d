/*
 * Checks the planning functions on small made-up households: calendar arithmetic, filing names
 * into groups, the shop catalogue, suggestions, and the comparison of drafts. household builds a
 * state and the one week in it. Tests add orders, stock, feedback or context to that pair and then
 * look at what suggested or proposeWeek makes of them. SUNDAY is both the usual start of the week
 * and the anchor of the rotation.
 */
import {
  addDays,
  catalog,
  changeDiff,
  classify,
  estimate,
  type GroceryItem,
  type GroceryOrder,
  type GroceryState,
  type GroceryWeek,
  localToday,
  needsReview,
  proposeWeek,
  relevantSource,
  suggested,
  weekStart,
} from "@morlex/planning";
import { expect, test } from "vitest";

const SUNDAY = "2024-03-03";

const order = (values: Partial<GroceryOrder>): GroceryOrder => ({
  id: "o",
  merchant: "Corner Shop",
  date: "2024-02-01",
  kind: "merchandise",
  status: "delivered",
  totalCents: null,
  refundCents: null,
  evidence: "",
  items: [],
  ...values,
});

const line = (name: string, priceCents: number | null = null) => ({ name, quantity: 1, priceCents });

const item = (values: Partial<GroceryItem>): GroceryItem => ({
  id: "staple:milk",
  name: "Milk",
  group: "staples",
  quantity: 1,
  unit: "US gallon",
  priceCents: null,
  priceDate: null,
  reason: "manual",
  pinned: false,
  stockUnknown: true,
  ...values,
});

function household(start = SUNDAY, context: Partial<GroceryWeek["draft"]["context"]> = {}) {
  const week: GroceryWeek = {
    start,
    merchant: "Corner Shop",
    draft: {
      items: [],
      context: { people: 4, awayDays: 0, guestMeals: 0, skip: false, reason: "", ...context },
      removed: [],
      notes: "",
    },
    versions: [],
  };
  // The week is put into state.weeks as the same object, so what a test changes on week is seen
  // through state as well.
  const state: GroceryState = {
    format: 1,
    revision: 1,
    weeks: [week],
    stock: [],
    sources: { coverage: [], calendar: [], reminders: [], orders: [] },
    feedback: [],
    policy: { people: 4, anchor: SUNDAY, capCents: 20_000 },
  };
  return { state, week };
}

const names = (items: GroceryItem[]) => items.map(({ name }) => name).join();
const quantities = (items: GroceryItem[]) =>
  ["rotation:fruit:apples", "staple:milk", "staple:eggs"].map(
    (id) => items.find((entry) => entry.id === id)?.quantity,
  );

test("days are counted on the calendar, and weeks begin on Sunday", () => {
  expect([addDays("2024-02-28", 2), addDays("2023-12-31", 1), addDays(SUNDAY, -7)]).toEqual([
    "2024-03-01",
    "2024-01-01",
    "2024-02-25",
  ]);
  expect([weekStart(SUNDAY), weekStart("2024-03-09")]).toEqual([SUNDAY, SUNDAY]);
  // A day that doesn't exist, a month without its leading zero and an empty text are all refused
  // rather than corrected.
  for (const day of ["2024-02-30", "2024-2-3", ""]) expect(() => weekStart(day)).toThrow(/^invalid$/);
  // 03:00 UTC on 10 March is noon that day in Tokyo. The first value is 9 March only if the zone
  // used without an argument is more than three hours behind UTC.
  const night = new Date("2024-03-10T03:00:00Z");
  expect([localToday(undefined, night), localToday("Asia/Tokyo", night)]).toEqual([
    "2024-03-09",
    "2024-03-10",
  ]);
});

test.each([
  ["Cream cheese", "other"],
  ["Sour cream", "household"],
  ["Chocolate milk", "treats"],
  ["Rice cakes", "treats"],
  ["Codfish", "protein"],
  ["Cod fillet", "protein"],
  ["Eggplant", "vegetables"],
  ["Pineapple", "fruit"],
  ["Eggs, 12", "staples"],
  ["Eggnog", "other"],
])("%s is filed under %s", (name, group) => {
  expect(classify(name)).toBe(group);
});

test("one product of a shop is one entry, as last bought; prepaid credit is none", () => {
  const { state } = household();
  // The [Sale] mark and the letter case don't separate entries, but the shop does. The purchase of
  // 9 February gives the price of 450 and the count of 2 covers both; the prepaid line is newer
  // yet changes neither.
  state.sources.orders = [
    order({ date: "2024-02-09", items: [line("[Sale] Apples", 450), line("Zucchini")] }),
    order({ date: "2024-02-02", items: [line("apples", 300)] }),
    order({ date: "2024-02-10", kind: "prepaid", items: [line("Apples", 1)] }),
    order({ date: "2024-02-01", merchant: "Other", items: [line("Apples", 200)] }),
  ];
  expect(catalog(state).map(({ name, priceCents, count }) => [name, priceCents, count])).toEqual([
    ["[Sale] Apples", 450, 2],
    ["Apples", 200, 1],
    ["Zucchini", null, 1],
  ]);
});

// The vegetables fit a list of seven that moves on by five each week: Bok choy to Tomatoes at the
// anchor, then Spinach, Mushrooms and round again to Bok choy. The week before the anchor starts
// five places back, at Carrots, so counting has to wrap in both directions.
test.each([
  [SUNDAY, "Chicken thighs,Salmon,Pork,Bok choy,Broccoli,Carrots,Cabbage,Tomatoes,Apples,Bananas,Milk,Eggs"],
  ["2024-03-10", "Tofu,Beef,Shrimp,Spinach,Mushrooms,Bok choy,Broccoli,Carrots,Oranges,Grapes,Milk,Eggs"],
  ["2024-02-25", "Tofu,Beef,Shrimp,Carrots,Cabbage,Tomatoes,Spinach,Mushrooms,Oranges,Grapes,Milk,Eggs"],
])("the week of %s has its turn of the rotation", (start, expected) => {
  const { state, week } = household(start);
  expect(names(suggested(state, week))).toBe(expected);
});

// Eggs fit 24 for 28 person-days, rounded up. Six guest meals count as two more days: 24 * 30 / 28
// is 25.7, so 26. Two days away leave 20 person-days: 17.1, so 18. With 28 person-days away nobody
// is left, and the three entries are gone, as with skip.
test.each([
  [{}, [1, 1, 24]],
  [{ guestMeals: 6 }, [2, 2, 26]],
  [{ awayDays: 2 }, [1, 1, 18]],
  [{ awayPersonDays: 28 }, [undefined, undefined, undefined]],
  [{ skip: true }, [undefined, undefined, undefined]],
])("quantities follow who is there: %j", (context, expected) => {
  const { state, week } = household(SUNDAY, context);
  expect(quantities(suggested(state, week))).toEqual(expected);
});

test("names and prices come from shops of the same kind, and recent stock is subtracted", () => {
  const { state, week } = household();
  state.sources.orders = [
    order({ merchant: "Sayweee!", items: [line("Baby bok choy", 199)] }),
    order({ items: [line("Chicken breast", 899)] }),
  ];
  // Thirty eggs cover the 24 needed, so their entry stays with quantity 0. They were counted seven
  // days before the week; the milk, eight days before, is too old to be subtracted.
  state.stock = [
    { name: "eggs", unit: "each", onHand: 30, inbound: 0, observedAt: "2024-02-25T08:00:00Z" },
    { name: "Milk", unit: "US gallon", onHand: 1, inbound: 0, observedAt: "2024-02-24T08:00:00Z" },
  ];
  const find = (weekly: GroceryWeek, id: string) => suggested(state, weekly).find((entry) => entry.id === id);
  expect(find(week, "rotation:protein:chicken thighs")).toMatchObject({
    name: "Chicken breast",
    reason: "history",
  });
  // Baby bok choy was bought only at Sayweee!, which counts as the same kind of shop as WEEE but
  // not as Corner Shop.
  expect(find(week, "rotation:vegetables:bok choy")).toMatchObject({ name: "Bok choy", reason: "rotation" });
  const weee = { ...week, merchant: "WEEE" };
  expect(find(weee, "rotation:vegetables:bok choy")).toMatchObject({
    name: "Baby bok choy",
    priceCents: 199,
  });
  expect(find(weee, "rotation:protein:chicken thighs")?.priceCents).toBeNull();

  expect(find(week, "staple:eggs")).toMatchObject({ quantity: 0, reason: "stock", stockUnknown: false });
  expect(find(week, "staple:milk")).toMatchObject({ quantity: 1, reason: "staple", stockUnknown: true });
});

test("the last remark on an item counts: for good, or for the next week only", () => {
  const { state, week } = household();
  const jam = item({ id: "jam", name: "Jam", quantity: 2, priceCents: 500 });
  const remark = (
    weeksAgo: number,
    kind: "repeat" | "avoid" | "too_much" | "ran_out",
    about: GroceryItem,
  ) => ({
    week: addDays(SUNDAY, -7 * weeksAgo),
    note: "",
    kind,
    itemId: about.id,
    item: about,
  });
  const after = (...feedback: NonNullable<GroceryState["feedback"]>) =>
    suggested({ ...state, feedback }, week);
  const find = (items: GroceryItem[], id: string) => items.find((entry) => entry.id === id);

  const milk = item({});
  expect(find(after(remark(1, "ran_out", milk)), milk.id)).toMatchObject({
    quantity: 2,
    reason: "feedback:ran_out",
  });
  // A ran_out remark adds one for the following week only; two weeks later the staple is back at
  // 1. An avoid still holds after nine weeks, though not in the very week it was made about.
  expect(find(after(remark(2, "ran_out", milk)), milk.id)).toMatchObject({ quantity: 1, reason: "staple" });
  expect(find(after(remark(9, "avoid", milk)), milk.id)).toBeUndefined();
  expect(find(after(remark(0, "avoid", milk)), milk.id)).toBeDefined();
  expect(find(after(remark(9, "repeat", jam)), "jam")).toMatchObject({ quantity: 2, priceCents: null });
  expect(find(after(remark(1, "ran_out", jam)), "jam")).toMatchObject({ quantity: 3 });
  // The too_much remark is the later one and replaces repeat, but after three weeks it has run out
  // itself, so nothing brings jam back.
  expect(find(after(remark(9, "repeat", jam), remark(3, "too_much", jam)), "jam")).toBeUndefined();
});

test("a new proposal keeps what is pinned, also what was removed before", () => {
  const { state, week } = household();
  const pinned = item({ quantity: 5, pinned: true });
  week.draft.items = [item({ id: "old" }), pinned];
  week.draft.removed = ["staple:milk", "staple:eggs"];
  const draft = proposeWeek(state, week);
  // The unpinned old item disappears and eggs stay removed, while the pinned milk outlives its own
  // id in removed.
  expect(names(draft.items)).toMatch(/^Chicken thighs,.*,Bananas,Milk$/);
  expect(draft.items.at(-1)).toBe(pinned);
  expect(Object.keys(draft)).toEqual(Object.keys(week.draft));
});

test("an accepted plan needs review once it, or what it rests on, has changed", () => {
  const { state, week } = household();
  expect(needsReview(state, week)).toBe(false);
  const accepted = {
    number: 1,
    actor: "Ada",
    acceptedAt: "",
    draft: week.draft,
    source: relevantSource(state, week),
  };
  // The clone cuts the version off from week.draft, so that later changes to the week can't alter
  // what was accepted.
  week.versions = [structuredClone(accepted)];
  expect(needsReview(state, week)).toBe(false);
  expect(needsReview(state, { ...week, draft: { ...week.draft, notes: "x" } })).toBe(true);

  // Both events touch the week's edges from outside: an end date isn't part of the event, and 10
  // March is the first day after the week.
  state.sources.calendar = [
    { id: "1", title: "Until midnight", start: "2024-03-01", end: SUNDAY, calendar: "Home" },
    { id: "2", title: "Next week", start: "2024-03-10T00:00", end: "2024-03-11", calendar: "Home" },
  ];
  expect(needsReview(state, week)).toBe(false);
  state.sources.orders = [order({ status: "pending_delivery" })];
  expect(needsReview(state, week)).toBe(true);
});

test("a list is priced to the cent, and compared item by item", () => {
  const { week } = household();
  const priced = item({ id: "a", quantity: 0.25, priceCents: 399 });
  const list = [priced, item({ id: "b" }), item({ id: "c", quantity: 0 })];
  week.draft.items = list;
  // A quarter of 399 is 99.75, rounded to 100. Item b has no price and counts as unknown; c has
  // none either, but with quantity 0 it doesn't count.
  expect(estimate(week)).toEqual({ cents: 100, unknown: 1, partial: true });

  const edited = { ...priced, quantity: 2 };
  const after = [item({ id: "d" }), item({ id: "c", quantity: 0 }), edited];
  expect(changeDiff(list, list.toReversed())).toEqual([]);
  expect(changeDiff(list, after).map(({ id, kind }) => `${kind} ${id}`)).toEqual([
    "edit a",
    "remove b",
    "add d",
  ]);
});
