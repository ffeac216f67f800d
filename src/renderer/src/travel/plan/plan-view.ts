import type { TripArrangement, TripOrder, TripPlanVersion } from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";
import {
  bookingOfChange,
  byServiceTime,
  hasPendingTripWork,
  plannedItems,
  workingTripDraft,
} from "@shared/travel/trip-presentation";

export type PlanMode = "work" | "itinerary" | "bookings";

export interface PlanView {
  /** The number of the plan in force; 0 until one is approved. */
  current: number;
  /** The number of the plan in sight. */
  viewed: number;
  isHistorical: boolean;
  version?: TripPlanVersion;
  planned: TripArrangement[];
  /** Outside the itinerary with the bookings that the plan no longer has. */
  shown: TripArrangement[];
  orders: TripOrder[];
  draft?: TripOrder;
  hasPendingWork: boolean;
}

const NOTHING: PlanView = {
  current: 0,
  viewed: 0,
  isHistorical: false,
  planned: [],
  shown: [],
  orders: [],
  hasPendingWork: false,
};

interface PlanChoice {
  mode: PlanMode;
  /** Only the orders about this booking. */
  bookingId?: string;
  /** The version that the user last chose. It may be gone, or not there yet. */
  chosenVersion?: number | null;
}

/** What a mode shows of a trip. */
export function planView(
  state: TripOperationState | null,
  { mode, bookingId, chosenVersion }: PlanChoice,
): PlanView {
  if (!state) return NOTHING;
  const { current, versions, orders } = state.data;
  const isItinerary = mode === "itinerary";
  const viewed = versions.some(({ number }) => number === chosenVersion) ? (chosenVersion ?? 0) : current;
  const selected = isItinerary ? viewed : current;
  const planned = plannedItems(state, selected);
  const others = isItinerary
    ? []
    : state.observed.items.filter((item) => planned.every(({ id }) => id !== item.id));
  return {
    current,
    viewed: selected,
    isHistorical: selected !== current,
    version: versions.find(({ number }) => number === selected),
    planned,
    shown: [...planned, ...others].sort(byServiceTime),
    orders: orders.filter((order) => !bookingId || concerns(order, bookingId)),
    draft: workingTripDraft(orders),
    hasPendingWork: orders.some(hasPendingTripWork),
  };
}

const concerns = (order: TripOrder, bookingId: string) =>
  order.tasks.some(({ itemId }) => itemId === bookingId) ||
  order.changes.some((change) => bookingOfChange(order, change) === bookingId);
