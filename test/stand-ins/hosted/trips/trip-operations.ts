/*
 * Runs one named operation on a trip: it finds the handler, reads the trip's plan, lets the
 * handler change plan and records, and then stores the plan under the next revision. Handlers
 * share the plan object and return nothing, so what they leave in it is what gets stored.
 */
import type { OperationAction } from "@shared/records/zol-operations";
import type { Row } from "../records/records";
import { insist } from "../refusal";
import type { Workspace } from "../service";
import { approve, reviewDraft } from "./approval";
import {
  accept,
  attachEvidence,
  confirm,
  logActivity,
  reconcile,
  recordDelivery,
  recordEvidence,
} from "./booking-actions";
import { recordContract } from "./contract";
import { addItem, cancelDraft, discardChange, propose, removeItem, startDraft } from "./draft-actions";
import { saveFee } from "./fees";
import { readPlan, storePlan } from "./plan";
import { editRoute } from "./route";
import type { TripAction } from "./trip-action";

/**
 * Partial, because an operation may lack a handler here; runTripAction refuses such a name before
 * it reads the plan.
 */
const ACTIONS: Partial<Record<OperationAction, (action: TripAction) => void>> = {
  "start-draft": startDraft,
  "add-item": addItem,
  propose,
  "remove-item": removeItem,
  "discard-change": discardChange,
  cancel: cancelDraft,
  review: reviewDraft,
  approve,
  delivery: recordDelivery,
  reconcile,
  evidence: recordEvidence,
  confirm,
  "attach-evidence": attachEvidence,
  "log-activity": logActivity,
  accept,
  "edit-setup": editRoute,
  "save-fee": saveFee,
  "record-contract": recordContract,
};

export function runTripAction(
  workspace: Workspace,
  trip: Row,
  name: OperationAction,
  values: Record<string, unknown>,
): void {
  const run = ACTIONS[name];
  insist(run, "unsupported");
  const plan = readPlan(workspace, trip.id);
  run({ workspace, trip, plan, values });
  // The copy is made after the run, so it includes fields that the handler replaced, such as the
  // route. The revision rises even if the handler changed nothing: a new plan starts at 1 and is
  // stored as 2 after its first operation.
  storePlan(workspace, trip.id, { ...plan, revision: plan.revision + 1 });
}
