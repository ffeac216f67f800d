import { classify, type GroceryGroup } from "./classify";
import { compareTexts } from "./collation";
import type { GroceryState } from "./grocery-state";

export interface CatalogEntry {
  id: string;
  name: string;
  group: GroceryGroup;
  unit: "pack";
  priceCents: number | null;
  priceDate: string;
  merchant: string;
  /** In how many order lines it was bought. */
  count: number;
}

/** "[Sale] Apples" and "apples" are one product. */
const productName = (name: string) =>
  name
    .toLowerCase()
    .replace(/^\[[^\]]*\]\s*/, "")
    .trim();

/** What the household has bought, most ordered first, each as in its latest order. */
export function catalog(state: GroceryState): CatalogEntry[] {
  const entries = new Map<string, CatalogEntry>();
  const orders = state.sources.orders.filter(({ kind }) => kind === "merchandise");
  for (const { merchant, date, items } of orders.toSorted((a, b) => compareDays(a.date, b.date))) {
    for (const { name, priceCents } of items) {
      const id = `${merchant}:${productName(name)}`;
      const count = (entries.get(id)?.count ?? 0) + 1;
      const group = classify(name);
      entries.set(id, { id, name, group, unit: "pack", priceCents, priceDate: date, merchant, count });
    }
  }
  return [...entries.values()].sort((a, b) => b.count - a.count || compareTexts(a.name, b.name));
}

function compareDays(a: string, b: string): number {
  return a < b ? -1 : a > b ? 1 : 0;
}
