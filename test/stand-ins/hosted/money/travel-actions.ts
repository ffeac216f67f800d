/*
 * Maps the name of an operation to the function that carries it out and runs it on the workspace.
 * The handlers share one signature, and each checks its own values, so this layer passes them on
 * unread. The revision is raised after the handler has returned.
 */
import type { ZolReference } from "@shared/content/workspace-references";
import type { OperationAction } from "@shared/records/zol-operations";
import { insist } from "../refusal";
import type { Workspace } from "../service";
import { recordAdjustment, saveBillingContact, savePaymentReference, setBudget } from "./account-actions";
import { adoptInvoice, issueInvoice, prepareInvoice, reconcileOpening } from "./invoices";
import {
  allocatePayment,
  confirmPayment,
  defineObligation,
  recordPayment,
  reversePayment,
  scheduleObligation,
} from "./money-actions";
import { saveTime, saveWeek, startTimer, stopTimer } from "./time-actions";
import { billTime } from "./time-billing";
import { raiseRevision } from "./travel-state";
import { archiveTrip, saveDecision, saveTravelPack } from "./trip-records";

type Run = (workspace: Workspace, values: Record<string, unknown>, tripId: string | null) => void;

/**
 * The map is partial, so an operation without a handler is possible and is refused when it runs.
 * Handlers that take fewer parameters just ignore the trip id; the arrow functions adapt those
 * with another parameter order or an extra flag.
 */
const ACTIONS: Partial<Record<OperationAction, Run>> = {
  "define-obligation": defineObligation,
  "schedule-obligation": scheduleObligation,
  "record-payment": recordPayment,
  "confirm-payment": confirmPayment,
  "reverse-payment": reversePayment,
  "allocate-payment": allocatePayment,
  "save-payment-reference": savePaymentReference,
  "save-billing-contact": saveBillingContact,
  "prepare-invoice": prepareInvoice,
  "issue-invoice": issueInvoice,
  "adopt-legacy-invoice": adoptInvoice,
  "reconcile-opening": reconcileOpening,
  "record-adjustment": recordAdjustment,
  "set-budget": setBudget,
  "bill-time": billTime,
  "start-timer": startTimer,
  "stop-timer": stopTimer,
  "save-time": saveTime,
  "save-week": saveWeek,
  "save-decision": (workspace, values, tripId) => saveDecision(workspace, tripId, values),
  "save-travel-pack": (workspace, values, tripId) => saveTravelPack(workspace, tripId, values),
  "archive-trip": (workspace, values) => archiveTrip(workspace, values, true),
  "restore-trip": (workspace, values) => archiveTrip(workspace, values, false),
};

export function runTravelAction(
  workspace: Workspace,
  reference: ZolReference | null,
  action: OperationAction,
  values: Record<string, unknown>,
): void {
  const run = ACTIONS[action];
  insist(run, "unsupported");
  // A reference to something other than a trip gives null, so an invoice prepared from a client's
  // page, for example, has no trip.
  run(workspace, values, reference?.entity === "trip" ? reference.recordId : null);
  // A handler that throws skips this line, so a refused action doesn't raise the revision.
  raiseRevision(workspace);
}
