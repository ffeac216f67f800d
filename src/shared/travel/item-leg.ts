import type { RouteLeg, TripArrangement } from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";
import { plannedItems } from "./trip-presentation";

/** A planned item or a booking, or what a draft says of one. */
type Item = Pick<TripArrangement, "id" | "legId" | "planning">;

const legIdOf = ({ legId, planning }: Item) => legId ?? planning?.legId;

/** -1 for what belongs to no leg. */
export function legIndex(state: TripOperationState, item: Item): number {
  const { route = [], items: bookings } = state.observed;
  const indexOf = (legId: string | null | undefined) => route.findIndex(({ id }) => id === legId);
  const legId = legIdOf(item);
  const index = indexOf(legId);
  if (index >= 0 || !legId) return index;
  // Its leg was taken out of the route. The plan stays as it was approved, but the booking tells the leg it went to.
  const booking = bookings.find(({ id }) => id === item.id);
  if (booking) return indexOf(legIdOf(booking));
  // What is still a draft has none, and goes where the rest of its leg went.
  const others = plannedItems(state).filter((other) => legIdOf(other) === legId);
  const moved = bookings.find(({ id }) => others.some((other) => other.id === id));
  return moved ? indexOf(legIdOf(moved)) : index;
}

/** The leg of the journey that an item belongs to. */
export const legOf = (state: TripOperationState, item: Item): RouteLeg | undefined =>
  state.observed.route?.[legIndex(state, item)];
