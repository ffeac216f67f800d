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

export function changeDiff(before: GroceryItem[], after: GroceryItem[]): ItemChange[] {
  const ids = new Set([...before, ...after].map(({ id }) => id));
  return Array.from(ids, (id): ItemChange => {
    const old = before.find((item) => item.id === id) ?? null;
    const current = after.find((item) => item.id === id) ?? null;
    return { id, kind: !old ? "add" : !current ? "remove" : "edit", before: old, after: current };
  }).filter((change) => !same(change.before, change.after));
}
