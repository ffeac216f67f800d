import type { PlanChange, TripArrangement, TripOrder } from "@shared/records/trip-operation-state";
import { byServiceTime, isTripDraft } from "@shared/travel/trip-presentation";

export interface DraftChange {
  order: TripOrder;
  change: PlanChange;
}

/** A planned item, as the draft would have it; or, without one, what the draft adds. */
interface ItineraryEntry {
  date: string | null;
  time: string | null;
  item?: TripArrangement;
  draft?: DraftChange;
}

interface ItineraryDay {
  date: string | null;
  entries: ItineraryEntry[];
}

export const draftChanges = (orders: TripOrder[]): DraftChange[] =>
  orders.filter(isTripDraft).flatMap((order) => order.changes.map((change) => ({ order, change })));

/** A removal leaves the item where it stands until it is approved. */
function preview(item: TripArrangement, draft?: DraftChange): ItineraryEntry {
  if (!draft || draft.change.operation === "remove")
    return { date: item.date || null, time: item.time || null, item, draft };
  const { after, details = item.planning } = draft.change;
  const timing = { date: after?.date || null, time: after?.time || null };
  return { ...timing, item: { ...item, ...timing, planning: details }, draft };
}

/** The plan in the order of its days, with the draft's changes in their places. What has no day yet comes last. */
export function itineraryEntries(items: TripArrangement[], drafts: DraftChange[]): ItineraryEntry[] {
  const isAddition = ({ change }: DraftChange) => change.operation === "add";
  const changed = new Map(
    drafts.filter((draft) => !isAddition(draft)).map((draft) => [draft.change.id, draft]),
  );
  return [
    ...items.map((item) => preview(item, changed.get(item.id))),
    ...drafts.filter(isAddition).map((draft): ItineraryEntry => {
      const { after } = draft.change;
      return { date: after?.date || null, time: after?.time || null, draft };
    }),
  ].sort(byServiceTime);
}

export function itineraryDays(entries: ItineraryEntry[]): ItineraryDay[] {
  const dates = new Set(entries.map(({ date }) => date));
  return [...dates].map((date) => ({ date, entries: entries.filter((entry) => entry.date === date) }));
}
