/*
 * Builds the reply that describes a trip, from its stored plan and from its records as they read
 * now. The legs, fees and installments are gathered in one place, which serves both the lists in
 * the reply and the hash that editRoute compares before it writes. Reading and hashing thus agree
 * on which rows belong to the setup and in what order.
 */
import { sha256 } from "@main/util/digest";
import {
  findRow,
  membersOf,
  type Row,
  referenceTo,
  replyRecord,
  revisionOf,
  titleOf,
} from "../records/records";
import type { Workspace } from "../service";
import { approvalDigest, observedItems, openDraft, readPlan, type TripPlan } from "./plan";

/** The legs in the order of the journey; those that the route doesn't name come last. */
export function legsOf(workspace: Workspace, plan: TripPlan, tripId: string): Row[] {
  // With the route [b, a], the legs a, b and c get the places 1, 0 and 2. Legs outside the route
  // share the last place, and the stable sort leaves them in the order in which they were found.
  const place = ({ id }: Row) => (plan.route.includes(id) ? plan.route.indexOf(id) : plan.route.length);
  return membersOf(workspace, "trip_leg", "trip_id", tripId).sort((a, b) => place(a) - place(b));
}

const feesOf = (workspace: Workspace, tripId: string) => membersOf(workspace, "fee", "trip_id", tripId);

/**
 * setupRevision flattens these lists in the order of the properties, so moving a property changes
 * every revision.
 */
const setupRows = (workspace: Workspace, plan: TripPlan, tripId: string) => {
  const fees = feesOf(workspace, tripId);
  return {
    legs: legsOf(workspace, plan, tripId),
    fees,
    installments: fees.flatMap(({ id }) => membersOf(workspace, "fee_installment", "fee_id", id)),
  };
};

/** Moves whenever the route, a fee or its schedule does. */
export function setupRevision(workspace: Workspace, plan: TripPlan, tripId: string): string {
  // Hashes the revisions in sequence, not as a set. A new order of legs therefore changes the
  // result even when no leg record was touched, provided their revisions differ from each other.
  return sha256(
    Object.values(setupRows(workspace, plan, tripId))
      .flat()
      .map(revisionOf)
      .join(),
  );
}

/**
 * Only reads. The revision at the top counts the operations on the plan, while the one under setup
 * is a hash of rows; a caller must send back the latter to edit the route.
 */
export function tripState(workspace: Workspace, trip: Row) {
  const plan = readPlan(workspace, trip.id);
  // This is the very object from plan.orders, not a copy, so the comparison by identity below
  // finds it. Only that order gets a digest for its approval.
  const draft = openDraft(plan);
  const rows = setupRows(workspace, plan, trip.id);
  const client = findRow(workspace, "client", trip.values.client_id);
  const records = (list: Row[]) => list.map((row) => replyRecord(workspace, row));
  const { current, versions, orders, contractEvents, feeHistory } = plan;
  // A date that is missing from the record becomes null, so the field stays in the reply when it
  // is written as JSON.
  const dayOf = (field: string) => (trip.values[field] as string | null | undefined) ?? null;
  return {
    revision: String(plan.revision),
    data: {
      versioning: "approval-v1",
      current,
      versions,
      orders: orders.map((order) =>
        order === draft
          ? { ...order, approvalDigest: approvalDigest(workspace, plan, trip.id, order) }
          : order,
      ),
      contractEvents,
      feeHistory,
    },
    setup: {
      revision: setupRevision(workspace, plan, trip.id),
      canRoute: true,
      canFees: true,
      legs: records(rows.legs),
      fees: records(rows.fees),
      installments: records(rows.installments),
    },
    tripDates: { start: dayOf("start_date"), end: dayOf("end_date") },
    bookingDetails: membersOf(workspace, "trip_item", "trip_id", trip.id).map(({ id, values }) => ({
      id,
      kind: values.kind ?? null,
    })),
    observed: {
      items: observedItems(workspace, plan, trip.id),
      tripRevision: revisionOf(trip),
      client: client
        ? { reference: referenceTo(workspace, "client", client.id), title: titleOf(workspace, client) }
        : null,
      route: rows.legs.map((leg) => ({
        id: leg.id,
        label: titleOf(workspace, leg),
        destination: leg.values.destination_id ?? null,
        start: leg.values.start_date ?? null,
        end: leg.values.end_date ?? null,
      })),
    },
  };
}
