import type {
  PlanChange,
  RouteLeg,
  TripArrangement,
  TripPlanVersion,
} from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";
import { byServiceTime, plannedItems, workingTripDraft } from "@shared/travel/trip-presentation";

/** The version that the client agreed to, if that is the current one. */
export function approvedVersion({ data }: TripOperationState): TripPlanVersion | undefined {
  const version = data.versions.find(({ number }) => number === data.current);
  return version && version.number > 0 && version.kind === "approved" ? version : undefined;
}

const legIdOf = ({ legId, planning }: TripArrangement) => legId ?? planning?.legId;

/** -1 for what belongs to no leg. */
function legIndex(state: TripOperationState, item: TripArrangement): number {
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

export const legOf = (state: TripOperationState, item: TripArrangement): RouteLeg | undefined =>
  state.observed.route?.[legIndex(state, item)];

/** The plan as it would be with the changes that are still a draft, in the order of the journey. */
export function proposalItems(state: TripOperationState): TripArrangement[] {
  const changes = workingTripDraft(state.data.orders)?.changes ?? [];
  const items = changes.reduce((changed, change) => withChange(changed, change, state), plannedItems(state));
  return items.toSorted((a, b) => legIndex(state, a) - legIndex(state, b) || byServiceTime(a, b));
}

function withChange(
  items: TripArrangement[],
  change: PlanChange,
  { reference, revision }: TripOperationState,
): TripArrangement[] {
  const { id, title, after } = change;
  if (change.operation === "remove") return items.filter((item) => item.id !== id);
  if (change.operation !== "add")
    return items.map((item) => (item.id === id ? { ...item, ...after, status: "draft" } : item));
  const { details: planning } = change;
  const unbooked = { status: "draft", cost: null, supplier: null };
  return [...items, { id, reference, title, revision, ...change.after, ...unbooked, planning }];
}
