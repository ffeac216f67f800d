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
  const latest = new Map<string, Omit<CatalogEntry, "group" | "unit">>();
  const orders = state.sources.orders.filter(({ kind }) => kind === "merchandise");
  for (const { merchant, date, items } of orders.toSorted((a, b) => compareDays(a.date, b.date))) {
    for (const { name, priceCents } of items) {
      const id = `${merchant}:${productName(name)}`;
      const count = (latest.get(id)?.count ?? 0) + 1;
      latest.set(id, { id, name, priceCents, priceDate: date, merchant, count });
    }
  }
  // Once for each product: years of orders have the same few over and over.
  const entries = Array.from(
    latest.values(),
    ({ id, name, ...bought }): CatalogEntry => ({ id, name, group: classify(name), unit: "pack", ...bought }),
  );
  return entries.sort((a, b) => b.count - a.count || compareTexts(a.name, b.name));
}

function compareDays(a: string, b: string): number {
  return a < b ? -1 : a > b ? 1 : 0;
}
