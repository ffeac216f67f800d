import { bookingStatus } from "@shared/travel/trip-presentation";
import { changeRow, findRow, insistRevision, type Row, revisionOf } from "../records/records";
import { insist, insistCurrent, insistFound } from "../refusal";
import { ACCOUNT } from "../service";
import { attachmentsOf } from "./attachments";
import { arrangementOf } from "./plan";
import { type TripAction, taskOf, textOf, textOrNull } from "./trip-action";

const stamp = () => ({ by: ACCOUNT.label, at: new Date().toISOString() });

const bookingOf = (action: TripAction): Row =>
  insistFound(findRow(action.workspace, "trip_item", taskOf(action).task.itemId));

/** The task, as long as there is something left to do on it. Its booking must be as the advisor saw it. */
function openTask(action: TripAction) {
  const { order, task } = taskOf(action);
  insist(order.status === "approved" && !task.supersededBy && !task.accepted, "settled_task");
  const seen = textOf(action, "bookingRevision");
  if (seen) insistRevision(bookingOf(action), seen);
  return task;
}

function recordAttempt(action: TripAction, allowed: string[]): void {
  const task = openTask(action);
  const outcome = textOf(action, "outcome");
  insist(!task.evidence && allowed.includes(outcome), "invalid_outcome");
  const wasUncertain = task.delivery === "uncertain";
  task.delivery = outcome as typeof task.delivery;
  const attempt = { ...stamp(), outcome, reference: textOf(action, "reference") };
  if (wasUncertain) Object.assign(attempt, { reconciled: true });
  task.attempts = [...(task.attempts ?? []), attempt];
}

/** A request was sent to the supplier, outside the application. */
export function recordDelivery(action: TripAction): void {
  const { delivery } = taskOf(action).task;
  insist(delivery === "pending" || delivery === "failed", "already_sent");
  recordAttempt(action, ["sent", "failed", "uncertain"]);
}

/** What became of a request whose outcome nobody knew. */
export function reconcile(action: TripAction): void {
  insist(taskOf(action).task.delivery === "uncertain", "not_uncertain");
  recordAttempt(action, ["sent", "failed"]);
}

/** The supplier's confirmation, which must say what the plan says. The booking then reads the same. */
function recordConfirmation(action: TripAction): void {
  const { workspace, values } = action;
  const task = openTask(action);
  const isRemoval = task.operation === "remove";
  const [date, time] = [textOrNull(action, "date"), textOrNull(action, "time")];
  if (isRemoval) insist(values.cancelled === true, "not_cancelled");
  else insist(date && time && date === task.expected?.date && time === task.expected.time, "wrong_timing");
  const booking = bookingOf(action);
  insistRevision(booking, values.bookingRevision);

  const attachments = attachmentsOf(workspace, values);
  const reference = textOf(action, "reference");
  insist(reference.trim() || attachments.length > 0, "missing_evidence");
  const changed = changeRow(
    workspace,
    booking,
    isRemoval ? { status: "cancelled" } : { status: "confirmed", service_date: date, time },
  );
  if (task.evidence) task.evidenceHistory = [...(task.evidenceHistory ?? []), task.evidence];
  const evidence = {
    source: task.delivery === "sent" ? ("request_follow_up" as const) : ("existing_confirmation" as const),
    attachments,
    date: isRemoval ? null : date,
    time: isRemoval ? null : time,
    reference,
    ...stamp(),
  };
  task.evidence = isRemoval ? Object.assign(evidence, { outcome: "cancelled" }) : evidence;
  task.observedRevision = revisionOf(changed);
}

/** A confirmation that answers a request, or takes the place of one that the booking no longer matches. */
export function recordEvidence(action: TripAction): void {
  const { delivery, evidence } = taskOf(action).task;
  insist(delivery === "sent" || evidence, "nothing_sent");
  recordConfirmation(action);
}

/** A confirmation that was there without any request. */
export const confirm = recordConfirmation;

export function attachEvidence(action: TripAction): void {
  const { task } = taskOf(action);
  const attachments = attachmentsOf(action.workspace, action.values);
  insist(task.evidence && attachments.length > 0, "missing_evidence");
  const addition = { ...stamp(), reference: textOf(action, "reference"), attachments };
  task.evidenceAdditions = [...(task.evidenceAdditions ?? []), addition];
}

export function logActivity(action: TripAction): void {
  const { task } = taskOf(action);
  const [kind, note] = [textOf(action, "kind"), textOf(action, "note")];
  insist((kind === "email" || kind === "call" || kind === "note") && note.trim(), "invalid_activity");
  task.activities = [...(task.activities ?? []), { kind, note, ...stamp() }];
}

/** The advisor has compared the booking with the plan. With its last task, the whole order is done. */
export function accept(action: TripAction): void {
  const task = openTask(action);
  insist(task.evidence, "missing_evidence");
  const booking = arrangementOf(action.workspace, action.plan, bookingOf(action));
  insistCurrent(bookingStatus(booking, task) !== "recheck");
  const { by, at } = stamp();
  Object.assign(task, { accepted: true, acceptedBy: by, acceptedAt: at });
  const { order } = taskOf(action);
  if (order.tasks.every(({ accepted, supersededBy }) => accepted || supersededBy))
    order.status = "implemented";
}
