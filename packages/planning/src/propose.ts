import type { GroceryDraft, GroceryState, GroceryWeek } from "./grocery-state";
import { suggested } from "./suggested";

/** The draft with new suggestions around what the household has pinned. */
export function proposeWeek(state: GroceryState, week: GroceryWeek): GroceryDraft {
  const pinned = week.draft.items.filter((item) => item.pinned);
  const fresh = suggested(state, week).filter(({ id }) => !pinned.some((item) => item.id === id));
  return { ...week.draft, items: [...fresh, ...pinned] };
}

/** From the last recorded prices; `unknown` items have none. */
export function estimate({ draft }: GroceryWeek): { cents: number; unknown: number; partial: boolean } {
  const bought = draft.items.filter(({ quantity }) => quantity > 0);
  const cents = bought.reduce((sum, item) => sum + Math.round(item.quantity * (item.priceCents ?? 0)), 0);
  const unknown = bought.filter(({ priceCents }) => priceCents === null).length;
  return { cents, unknown, partial: unknown > 0 };
}
