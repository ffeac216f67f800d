import type { GroceryItem } from "./grocery-state";

/** The same fields in the same order with equal values; an absent field differs from null. */
export function same(a: unknown, b: unknown): boolean {
  return JSON.stringify(a) === JSON.stringify(b);
}

export interface ItemChange {
  id: string;
  kind: "add" | "remove" | "edit";
  before: GroceryItem | null;
  after: GroceryItem | null;
}

/** The first of each id. */
const byId = (items: GroceryItem[]) => new Map(items.toReversed().map((item) => [item.id, item]));

export function changeDiff(before: GroceryItem[], after: GroceryItem[]): ItemChange[] {
  const ids = new Set([...before, ...after].map(({ id }) => id));
  const [oldItems, currentItems] = [byId(before), byId(after)];
  return Array.from(ids, (id): ItemChange => {
    const old = oldItems.get(id) ?? null;
    const current = currentItems.get(id) ?? null;
    return { id, kind: !old ? "add" : !current ? "remove" : "edit", before: old, after: current };
  }).filter((change) => !same(change.before, change.after));
}
