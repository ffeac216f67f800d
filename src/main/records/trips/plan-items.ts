import type {
  PlanChange,
  RouteLeg,
  TripArrangement,
  TripPlanVersion,
} from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";

const isMeantToHappen = ({ status }: TripArrangement) => status !== "cancelled" && status !== "dropped";

const currentVersion = ({ data }: TripOperationState): TripPlanVersion | undefined =>
  data.versions.find(({ number }) => number === data.current);

/** The version that the client agreed to, if that is the current one. */
export function approvedVersion(state: TripOperationState): TripPlanVersion | undefined {
  const version = currentVersion(state);
  return version && version.number > 0 && version.kind === "approved" ? version : undefined;
}

/** -1 for what belongs to no leg. */
const legIndex = ({ observed }: TripOperationState, { legId, planning }: TripArrangement) =>
  (observed.route ?? []).findIndex(({ id }) => id === (legId ?? planning?.legId));

export const legOf = (state: TripOperationState, item: TripArrangement): RouteLeg | undefined =>
  state.observed.route?.[legIndex(state, item)];

/** What is undated comes last, and what has no time comes last on its day. */
const whenOf = ({ date, time }: TripArrangement) => `${date ?? "9999"} ${time ?? "99:99"}`;

export const byDate = (a: TripArrangement, b: TripArrangement) =>
  Number(whenOf(a) > whenOf(b)) - Number(whenOf(a) < whenOf(b));

/** The plan as it would be with the changes that are still a draft, in the order of the journey. */
export function proposalItems(state: TripOperationState): TripArrangement[] {
  const { data, observed } = state;
  const planned = currentVersion(state)?.items ?? observed.items.filter(isMeantToHappen);
  const draft = data.orders.find(({ status }) => status === "draft" || status === "reviewed");
  const changes = draft?.changes ?? [];
  const items = changes.reduce((changed, change) => withChange(changed, change, state), planned);
  return items.toSorted((a, b) => legIndex(state, a) - legIndex(state, b) || byDate(a, b));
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
