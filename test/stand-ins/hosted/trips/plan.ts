import { sha256 } from "@main/util/digest";
import type { TripItemPlanning } from "@shared/records/trip-item-planning";
import type {
  ContractEvent,
  FeeHistoryEvent,
  TripArrangement,
  TripOrder,
  TripPlanVersion,
} from "@shared/records/trip-operation-state";
import { canonicalChange } from "@shared/util/canonical";
import { findRow, membersOf, type Row, referenceTo, revisionOf, titleOf } from "../records/records";
import type { Workspace } from "../service";

/** What is kept of a trip beside its records. */
export interface TripPlan {
  /** Goes up with each operation. */
  revision: number;
  /** The approved version in force; 0 before the first approval. */
  current: number;
  versions: TripPlanVersion[];
  orders: TripOrder[];
  contractEvents: ContractEvent[];
  feeHistory: FeeHistoryEvent[];
  /** What was planned for an item, by its id; its record holds only the facts. */
  planning: Record<string, TripItemPlanning>;
  /** The legs in the order of the journey. */
  route: string[];
}

const EMPTY: TripPlan = {
  revision: 1,
  current: 0,
  versions: [],
  orders: [],
  contractEvents: [],
  feeHistory: [],
  planning: {},
  route: [],
};

export const readPlan = ({ state }: Workspace, tripId: string): TripPlan =>
  state.get<TripPlan>("plan", tripId) ?? structuredClone(EMPTY);

export const storePlan = ({ state }: Workspace, tripId: string, plan: TripPlan): void =>
  state.set("plan", tripId, plan);

const textOrNull = (value: unknown) => (typeof value === "string" && value !== "" ? value : null);

/** A booking as its record reads now. */
export function arrangementOf(workspace: Workspace, plan: TripPlan, row: Row): TripArrangement {
  const { name, kind, status, service_date, time, supplier_id, confirmed_cost, trip_leg_id } = row.values;
  const supplier = findRow(workspace, "supplier", supplier_id);
  return {
    reference: referenceTo(workspace, "trip_item", row.id),
    id: row.id,
    title: String(name),
    revision: revisionOf(row),
    status: String(status),
    date: textOrNull(service_date),
    time: textOrNull(time),
    planning: {
      name: String(name),
      kind: String(kind ?? ""),
      legId: textOrNull(trip_leg_id),
      ...plan.planning[row.id],
    },
    supplier: supplier ? titleOf(workspace, supplier) : null,
    cost: typeof confirmed_cost === "number" ? confirmed_cost : null,
  };
}

export const observedItems = (workspace: Workspace, plan: TripPlan, tripId: string): TripArrangement[] =>
  membersOf(workspace, "trip_item", "trip_id", tripId).map((row) => arrangementOf(workspace, plan, row));

/** The plan in force, or before the first approval whatever is still meant to happen. */
export function plannedItems(workspace: Workspace, plan: TripPlan, tripId: string): TripArrangement[] {
  const version = plan.versions.find(({ number }) => number === plan.current);
  return (
    version?.items ??
    observedItems(workspace, plan, tripId).filter(({ status }) => !/^(cancelled|dropped)$/.test(status))
  );
}

export const openDraft = ({ orders }: TripPlan) =>
  orders.find(({ status }) => status === "draft" || status === "reviewed");

/** What an approval must quote: it moves with the draft, with the plan and with the bookings. */
export function approvalDigest(workspace: Workspace, plan: TripPlan, tripId: string, order: TripOrder) {
  if (order.changes.length === 0) return undefined;
  const bookings = observedItems(workspace, plan, tripId).map(({ id, revision }) => [id, revision]);
  return sha256(canonicalChange([order.changes, plan.current, bookings]));
}
