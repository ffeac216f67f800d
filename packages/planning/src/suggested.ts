/*
 * Works out the list that a week should start from. The household's context gives a scale, which
 * sizes two sets of items: foods that rotate from week to week, and staples less what is in stock.
 * Past purchases supply names and prices for the rotating foods. Remarks from earlier weeks are
 * then applied one after another, and items that the household removed are dropped last, so that a
 * remark can't bring them back. Remarks and removals find items by id, so a change to how ids are
 * built would cut them off.
 */
import { type CatalogEntry, catalog } from "./catalog";
import type { GroceryGroup } from "./classify";
import { applicableFeedback, recentStock } from "./evidence";
import type { GroceryItem, GroceryState, GroceryWeek, ItemFeedback } from "./grocery-state";

const WEEK_MS = 604_800_000;
const MEALS_A_DAY = 3;

/** Each week takes the next picks of a group, and begins again after the last. */
const ROTATION: { group: GroceryGroup; picks: number; families: string[] }[] = [
  {
    group: "protein",
    picks: 3,
    families: ["Chicken thighs", "Salmon", "Pork", "Tofu", "Beef", "Shrimp"],
  },
  {
    group: "vegetables",
    picks: 5,
    families: ["Bok choy", "Broccoli", "Carrots", "Cabbage", "Tomatoes", "Spinach", "Mushrooms"],
  },
  { group: "fruit", picks: 2, families: ["Apples", "Bananas", "Oranges", "Grapes"] },
];

/** Amounts for a week of the whole household. */
const STAPLES = [
  { name: "Milk", amount: 1, unit: "US gallon" },
  { name: "Eggs", amount: 24, unit: "each" },
];

/** The week's person-days as a share of a usual week's. */
function householdScale({ policy }: GroceryState, { draft: { context } }: GroceryWeek): number {
  const { people, awayDays, awayPersonDays = 0, guestMeals } = context;
  // Four people away for two days, with three more person-days away, leave 4 × 5 − 3 = 17. Six
  // guest meals add 2, and 19 of a usual 28 give a scale of about 0.68.
  const atHome = Math.max(0, people * (7 - awayDays) - awayPersonDays);
  return (atHome + guestMeals / MEALS_A_DAY) / (policy.people * 7);
}

function rotationItems(state: GroceryState, week: GroceryWeek, scale: number): GroceryItem[] {
  // Whole weeks since the anchor; rounding absorbs an anchor that isn't a Sunday.
  const index = Math.round((Date.parse(week.start) - Date.parse(state.policy.anchor)) / WEEK_MS);
  const isWeee = (merchant: string) => /weee/i.test(merchant);
  // Only whether a merchant fits the pattern is compared, so all merchants that don't fit it share
  // one history.
  const bought = catalog(state).filter(({ merchant }) => isWeee(merchant) === isWeee(week.merchant));

  return ROTATION.flatMap(({ group, picks, families }) => {
    // Negative before the anchor, where it counts from the end.
    const first = (index * picks) % families.length;
    // The full list is appended for the wrap. For vegetables, week 1 starts at 5 and takes
    // Spinach, Mushrooms, Bok choy, Broccoli and Carrots; week −1 starts at −5, which is Carrots.
    const picked = [...families.slice(first), ...families].slice(0, picks);
    return picked.map((family) => rotationItem(group, family, bought, scale));
  });
}

function rotationItem(
  group: GroceryGroup,
  family: string,
  bought: CatalogEntry[],
  scale: number,
): GroceryItem {
  // Only the first word is looked for, so "Chicken thighs" also finds other chicken. The catalog
  // comes most ordered first, so the first match is the household's most frequent purchase.
  const [word = ""] = family.toLowerCase().split(" ");
  const match = bought.find((entry) => entry.group === group && entry.name.toLowerCase().includes(word));
  return {
    id: `rotation:${group}:${family.toLowerCase()}`,
    name: match?.name ?? family,
    group,
    quantity: Math.max(1, Math.ceil(scale)),
    unit: "pack",
    priceCents: match?.priceCents ?? null,
    priceDate: match?.priceDate ?? null,
    reason: match ? "history" : "rotation",
    pinned: false,
    stockUnknown: true,
  };
}

function stapleItems(state: GroceryState, week: GroceryWeek, scale: number): GroceryItem[] {
  const stock = recentStock(state, week);
  return STAPLES.map(({ name, amount, unit }) => {
    const id = name.toLowerCase();
    // The unit must agree too, since the amounts are subtracted directly.
    const observed = stock.find((entry) => entry.name.toLowerCase() === id && entry.unit === unit);
    // An amount that isn't known subtracts nothing but marks the stock as unknown. At a scale of
    // 0.68, 24 eggs become 17; with 12 on hand and none inbound, 5 are suggested.
    const { onHand = null, inbound = null } = observed ?? {};
    return {
      id: `staple:${id}`,
      name,
      group: "staples",
      quantity: Math.max(0, Math.ceil(amount * scale) - (onHand ?? 0) - (inbound ?? 0)),
      unit,
      priceCents: null,
      priceDate: null,
      reason: observed ? "stock" : "staple",
      pinned: false,
      stockUnknown: onHand === null || inbound === null,
    };
  });
}

/** An item that is not suggested comes back for "repeat" and "ran_out". */
function applyFeedback(items: GroceryItem[], { kind, itemId, item }: ItemFeedback): GroceryItem[] {
  if (kind === "avoid") return items.filter(({ id }) => id !== itemId);

  const change = { repeat: 0, ran_out: 1, too_much: -1 }[kind];
  const reason = `feedback:${kind}` as const;
  if (items.some(({ id }) => id === itemId)) {
    // An amount lowered to 0 stays on the list, where it counts as not bought.
    return items.map((entry) =>
      entry.id === itemId ? { ...entry, quantity: Math.max(0, entry.quantity + change), reason } : entry,
    );
  }
  if (kind === "too_much") return items;
  // Only what identifies the item and its amount is taken from the remark; its old price and pin
  // are not. After "ran_out", an item of quantity 2 returns with 3.
  const { id, name, group, quantity, unit } = item;
  const unknown = { priceCents: null, priceDate: null, reason, pinned: false, stockUnknown: true };
  return [...items, { id, name, group, quantity: quantity + change, unit, ...unknown }];
}

/** What the week's list should hold, before the household's own items. */
export function suggested(state: GroceryState, week: GroceryWeek): GroceryItem[] {
  const scale = householdScale(state, week);
  // Without the check for a scale of 0, an empty house would still get one pack of each rotating
  // food, because their quantity is at least 1.
  if (week.draft.context.skip || !scale) return [];
  const usual = [...rotationItems(state, week, scale), ...stapleItems(state, week, scale)];
  return applicableFeedback(state, week)
    .reduce(applyFeedback, usual)
    .filter(({ id }) => !week.draft.removed.includes(id));
}
