import {
  type GroceryDraft,
  type GroceryGroup,
  type GroceryItem,
  type GroceryState,
  type GroceryWeek,
  type HouseholdContext,
  proposeWeek,
} from "@morlex/planning";
import { withNewer } from "@renderer/util/with-newer";
import { t } from "@shared/i18n/translate";

// Plans are compared as texts, so a changed item is a copy that keeps the order of its fields.

export type ItemEdit = Partial<Pick<GroceryItem, "name" | "group" | "quantity" | "unit">>;

/** What was bought under another name or in another unit tells nothing about the price. */
const NO_PRICE = { priceCents: null, priceDate: null };

/** Of an item for which nobody has said how much. */
const FIRST_QUANTITY = 1;

export function editItem(draft: GroceryDraft, id: string, edit: ItemEdit): GroceryDraft {
  const isOtherProduct = edit.name !== undefined || edit.unit !== undefined;
  const items = draft.items.map((item) =>
    item.id === id ? { ...item, ...edit, ...(isOtherProduct && NO_PRICE), pinned: true } : item,
  );
  return { ...draft, items };
}

/** The planner won't suggest a removed item again for this week. */
export function removeItem(draft: GroceryDraft, id: string): GroceryDraft {
  const removed = draft.removed.includes(id) ? draft.removed : [...draft.removed, id];
  return { ...draft, items: draft.items.filter((item) => item.id !== id), removed };
}

/** An item whose name was emptied is none. */
export const withoutNameless = (draft: GroceryDraft): GroceryDraft =>
  draft.items.filter(({ name }) => !name.trim()).reduce((rest, { id }) => removeItem(rest, id), draft);

export const requestItemId = (requestId: string) => `reminder:${requestId}`;

export interface NewItem {
  name: string;
  group: GroceryGroup;
  unit: string;
  /** The shared request that the item answers. */
  requestId?: string;
}

export function addItem(draft: GroceryDraft, { name, group, unit, requestId }: NewItem): GroceryDraft {
  const id = requestId === undefined ? crypto.randomUUID() : requestItemId(requestId);
  if (!name.trim() || draft.items.some((item) => item.id === id)) return draft;
  const item: GroceryItem = {
    id,
    name: name.trim(),
    group,
    quantity: FIRST_QUANTITY,
    unit,
    ...NO_PRICE,
    reason: requestId === undefined ? "manual" : "reminder",
    pinned: true,
    stockUnknown: true,
  };
  return { ...draft, items: [...draft.items, item] };
}

/** Who eats at home decides how much is suggested. */
export function editContext(
  state: GroceryState,
  week: GroceryWeek,
  edit: Partial<HouseholdContext>,
): GroceryDraft {
  const draft = { ...week.draft, context: { ...week.draft.context, ...edit } };
  return proposeWeek(state, { ...week, draft });
}

/**
 * The edits on the week as somebody else has saved it since. What both have put on the list under one name is one item, and
 * not to be bought twice.
 */
export function onNewerWeek(basis: GroceryDraft, draft: GroceryDraft, stored: GroceryDraft): GroceryDraft {
  const isNew = ({ id }: GroceryItem) => !basis.items.some((item) => item.id === id);
  const nameOf = ({ name }: GroceryItem) => name.trim().toLowerCase();
  const theirs = new Map(stored.items.filter(isNew).map((item) => [nameOf(item), item]));
  const items = draft.items.map((item) => {
    const same = isNew(item) && theirs.get(nameOf(item));
    if (!same) return item;
    theirs.delete(nameOf(item));
    const isAsAdded = item.quantity === FIRST_QUANTITY && item.unit === t("groceries.itemUnit");
    const { quantity, unit } = isAsAdded ? same : item;
    return { ...item, id: same.id, quantity, unit };
  });
  return withNewer(basis, { ...draft, items }, stored, { longTexts: ["notes"] });
}
