import type { PlanChange, TripArrangement, TripPlanVersion } from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";
import { legIndex } from "@shared/travel/item-leg";
import { byServiceTime, plannedItems, workingTripDraft } from "@shared/travel/trip-presentation";

/** The version that the client agreed to, if that is the current one. */
export function approvedVersion({ data }: TripOperationState): TripPlanVersion | undefined {
  const version = data.versions.find(({ number }) => number === data.current);
  return version && version.number > 0 && version.kind === "approved" ? version : undefined;
}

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
