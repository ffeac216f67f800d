/*
 * Creates one record from a filled-in form of several steps, along with the rows those steps
 * collected. createFlow checks the input against the blueprint in force, creates the main record
 * and then walks the flow's steps in their declared order: a step with a handler hands its rows to
 * HANDLERS, a related step links other records to the main one. The handlers share a single
 * Journey, so a step that names legs of the route has to come after the step that writes them. The
 * plan is read once before the steps and stored once after them.
 */
import {
  type FeeRow,
  type ItineraryRow,
  type OperationRow,
  type PersonRow,
  type RouteLegRow,
  rowsFor,
} from "@shared/records/trip-creation";
import {
  type CreateFlowInput,
  type CreationFlow,
  validCreateFlowInput,
} from "@shared/records/zol-create-flow";
import { modelOf } from "../model/model";
import { insist, insistCurrent, insistFound } from "../refusal";
import type { Workspace } from "../service";
import { addItem } from "../trips/draft-actions";
import { writeFee } from "../trips/fees";
import { readPlan, storePlan, type TripPlan } from "../trips/plan";
import { writeRoute } from "../trips/route";
import { addRow, findRow, insistModel, membersOf, type Row, replyRecord, type Values } from "./records";
import { createRow } from "./writes";

/** The flow as the blueprint in force declares it, which must be the one that was filled in. */
function flowOf(workspace: Workspace, { flowId, entity, blueprint }: CreateFlowInput): CreationFlow {
  const current = modelOf(workspace).blueprint;
  insistCurrent(current?.status === "ready", "model-changed");
  // All four parts have to agree. A form filled in at revision 3 is refused once revision 4 is in
  // force, even if its key and version are unchanged.
  const isSame = (["key", "version", "digest", "revision"] as const).every(
    (part) => current[part] === blueprint[part],
  );
  insistCurrent(isSame, "model-changed");
  const flow = insistFound(current.effective.creationFlows?.[flowId]);
  // createFlow creates whatever entity the body names, so that name must be the one the flow was
  // declared for.
  insist(flow.entity === entity);
  return flow;
}

/** Where the rows of a flow lead to. */
interface Journey {
  workspace: Workspace;
  trip: Row;
  /**
   * Read once by createFlow and changed in memory by the steps; nothing of it lasts until
   * createFlow stores it.
   */
  plan: TripPlan;
  /** The leg that each row of the route became. */
  legs: Map<string, string>;
  /**
   * The very array that createFlow answers with, so its order is the order of the reply. Records
   * that existed before don't belong in it.
   */
  created: Row[];
}

/**
 * Replaces the map of legs instead of filling it. Later handlers still see the new one, because
 * they take legs from the journey at the moment they are called.
 */
function addRoute(journey: Journey, rows: RouteLegRow[]): void {
  const { workspace, trip, plan } = journey;
  journey.legs = writeRoute(workspace, trip, rows);
  // A Map keeps the order of insertion, so the plan lists the leg ids in the order in which
  // writeRoute entered them.
  plan.route = [...journey.legs.values()];
  journey.created.push(...plan.route.map((id) => findRow(workspace, "trip_leg", id)!));
}

function addFee({ workspace, trip, created }: Journey, fee: FeeRow): void {
  const row = writeFee(workspace, trip, fee);
  // The instalments are looked up by the id of the fee just written, which is why this has to
  // follow writeFee.
  created.push(row, ...membersOf(workspace, "fee_installment", "fee_id", row.id));
}

/**
 * Joins a person to the trip in up to three layers: the traveler, new or found; the participant
 * with its chosen legs; and, if wanted, the link to the trip's client. Each needs the id of the
 * traveler or participant made before it.
 */
function addPerson({ workspace, trip, legs, created }: Journey, row: PersonRow): void {
  const person =
    row.existingId === null
      ? createRow(workspace, "traveler", { name: row.name, email: row.email, phone: row.phone })
      : insistFound(findRow(workspace, "traveler", row.existingId));
  if (row.existingId === null) created.push(person);

  const participant = createRow(workspace, "participant", {
    trip_id: trip.id,
    traveler_id: person.id,
    role: row.role,
    involvement: row.involvement,
    leg_scope: row.scope,
    start_date: row.start,
    end_date: row.end,
    notes: row.notes,
  });
  created.push(participant);
  // Legs count only for the scope "selected"; with another scope, any that were sent are ignored.
  // The form knows a leg by its key, which legs turns into the id of the stored row, and a key
  // without a stored leg is refused.
  for (const key of row.scope === "selected" ? row.legs : []) {
    const leg = insistFound(legs.get(key));
    created.push(addRow(workspace, "participant_leg", { participant_id: participant.id, trip_leg_id: leg }));
  }
  const clientId = trip.values.client_id;
  // Prevents a second link between the same person and client. membersOf passes over archived and
  // removed links, so somebody who was once taken off the client gets a new link here.
  const isKnown = membersOf(workspace, "client_person", "person_id", person.id).some(
    ({ values }) => values.client_id === clientId,
  );
  if (row.addToClient && !isKnown) {
    insist(row.clientId === clientId, "foreign_client");
    const link = { client_id: row.clientId, person_id: person.id, role: row.clientRole };
    created.push(createRow(workspace, "client_person", link));
  }
}

/** First ideas for the journey wait in a draft, like any later change of the plan. */
function addIdea(
  { workspace, trip, plan, legs }: Journey,
  { name, kind, leg, date, time }: ItineraryRow,
): void {
  // An idea without a leg keeps its empty value, while one that names a leg must find it among
  // those already written.
  const values = { name, kind, date, time, legId: leg && insistFound(legs.get(leg)), reason: "First ideas" };
  addItem({ workspace, trip, plan, values });
}

/**
 * Keyed by a step's handler, whereas the rows in the body are keyed by the step's id. The handlers
 * are called only with at least one row.
 */
const HANDLERS: Record<string, (journey: Journey, rows: OperationRow[]) => void> = {
  "trip-route": (journey, rows) => addRoute(journey, rows as RouteLegRow[]),
  "trip-fees": (journey, rows) => {
    for (const row of rows as FeeRow[]) addFee(journey, row);
  },
  "trip-people": (journey, rows) => {
    for (const row of rows as PersonRow[]) addPerson(journey, row);
  },
  "trip-itinerary": (journey, rows) => {
    for (const row of rows as ItineraryRow[]) addIdea(journey, row);
  },
};

/** The record of a flow, with all that its steps collected. */
export function createFlow(workspace: Workspace, body: unknown) {
  insist(validCreateFlowInput(body));
  insistModel(workspace, body.modelDigest);
  const flow = flowOf(workspace, body);
  const [first] = rowsFor("trip-route", Object.values(body.operations ?? {}).flat());
  // The first row of the route lends the trip its destination. Values from the body are spread
  // after it and win if they name a destination_id too; without route rows nothing is added.
  const place = first && { destination_id: first.destinationId };
  const main = createRow(workspace, body.entity, { ...place, ...body.values });
  const created: Row[] = [];

  const plan = readPlan(workspace, main.id);
  const journey: Journey = { workspace, trip: main, plan, legs: new Map(), created };
  const operations = Object.entries(body.operations ?? {});
  // The loop below visits only the steps that the flow declares, so rows under another id would be
  // dropped without a word. They are refused instead.
  insist(
    operations.every(([id]) => flow.steps.some((step) => step.id === id && "handler" in step)),
    "unknown_step",
  );
  for (const step of flow.steps) {
    const rows = body.operations?.[step.id] ?? [];
    if ("handler" in step && step.handler && rows.length > 0) HANDLERS[step.handler]!(journey, rows);

    const related = body.related[step.id] ?? [];
    insist(related.length === 0 || step.kind === "related", "unknown_step");
    if (step.kind !== "related") continue;
    const { entity, sourceField, targetField } = step.relationship;
    for (const { existingId, values, relationshipValues } of related) {
      // An existing record is linked as it stands; values sent along with its id are not applied.
      const other = existingId
        ? insistFound(findRow(workspace, step.entity, existingId))
        : createRow(workspace, step.entity, values as Values);
      // Spread last into the link, so that relationshipValues can't redirect either end of it.
      const ends = { [sourceField]: main.id, [targetField]: other.id };
      const link = createRow(workspace, entity, { ...(relationshipValues as Values), ...ends });
      created.push(...(existingId ? [] : [other]), link);
    }
  }
  // Runs after the loop because the steps build up the same plan object. A body without operations
  // leaves the plan unstored.
  if (operations.length > 0) storePlan(workspace, main.id, plan);
  return {
    record: replyRecord(workspace, main),
    requestId: body.requestId,
    created: created.map((row) => replyRecord(workspace, row)),
  };
}
