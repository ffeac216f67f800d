/*
 * Runs the work timer and saves time entries. A timer goes from running to needs_review when
 * stopped, and to reviewed when an entry is saved from it, which is how one session ends up in one
 * entry. saveTime either changes an open entry or adds a new one, and saveWeek sends each of its
 * entries through it. Activities are checked against the record model, not against a list kept
 * here.
 */
import { z } from "zod";
import { modelOf } from "../model/model";
import { addRow, changeRow, findRow, type Row, rowsOf, titleOf } from "../records/records";
import { insist, insistFound } from "../refusal";
import { ACCOUNT, type Workspace } from "../service";
import { accept, currency, id, type Values } from "./shapes";

const rate = z.int().min(0).nullable();

/** The activities are those of the record model. */
function insistActivity(workspace: Workspace, activity: string): void {
  // The activity options are read from the model of this workspace, so a model without that field
  // or its options refuses each activity.
  const { fields } = insistFound(modelOf(workspace).entities.find(({ key }) => key === "time_entry"));
  insist(
    fields.activity?.options?.some(({ key }) => key === activity),
    "unknown_activity",
  );
}

const timer = z.strictObject({ trip_id: id, activity: id });

/** Each person has one running timer. */
export function startTimer(workspace: Workspace, values: Values): void {
  const { trip_id, activity } = accept(timer, values);
  const trip = insistFound(findRow(workspace, "trip", trip_id));
  insistActivity(workspace, activity);
  // Searches the whole workspace, not just this trip, so a timer running on another trip blocks
  // the start as well. Stopped sessions don't.
  insist(!rowsOf(workspace, "time_session").some((row) => row.values.status === "running"), "timer_running");
  addRow(workspace, "time_session", {
    actor: ACCOUNT.id,
    trip_id,
    name: trip.values.name ?? titleOf(workspace, trip),
    activity,
    status: "running",
    started_at: new Date().toISOString(),
    stopped_at: null,
  });
}

export function stopTimer(workspace: Workspace, values: Values): void {
  const { timer_id } = accept(z.strictObject({ timer_id: id }), values);
  const session = insistFound(findRow(workspace, "time_session", timer_id));
  insist(session.values.status === "running", "not_running");
  // Stopping creates no time entry; the session waits in needs_review until saveTime is given its
  // id.
  changeRow(workspace, session, { status: "needs_review", stopped_at: new Date().toISOString() });
}

/**
 * An id selects an entry to change, while correction_of and timer_id apply to a new one. A single
 * entry is capped at 24 * 3600 = 86400 seconds, and a rate may be null or 0.
 */
const entry = z.strictObject({
  title: z.string().trim().min(1),
  trip_id: id,
  date: z.iso.date(),
  activity: id,
  classification: z.enum(["needs_review", "hourly_billable", "fixed_covered", "nonbillable"]),
  currency,
  duration_seconds: z
    .int()
    .positive()
    .max(24 * 3600),
  rate_minor: rate,
  internal_rate_minor: rate,
  notes: z.string(),
  id: id.optional(),
  correction_of: id.optional(),
  correction_reason: z.string().trim().min(1).optional(),
  timer_id: id.optional(),
});

/** What is billed, or belongs to a fee, stays as it was; a correction stands beside it. */
const isOpen = ({ values }: Row) => values.status === "logged" && !values.fee_id;

export function saveTime(workspace: Workspace, values: Values): void {
  // The two ids are taken out of the record so that they don't end up as columns of the entry.
  const { id: entryId, timer_id: timerId, ...record } = accept(entry, values);
  const trip = insistFound(findRow(workspace, "trip", record.trip_id));
  insistActivity(workspace, record.activity);
  if (entryId) {
    const existing = insistFound(findRow(workspace, "time_entry", entryId));
    insist(isOpen(existing), "settled_entry");
    // The client is read from the trip again, because the change may move the entry to a trip of
    // another client. Returning here leaves a given timer or correction untouched by the checks
    // below.
    changeRow(workspace, existing, { ...record, client_id: trip.values.client_id ?? null });
    return;
  }
  if (record.correction_of) {
    // A correction needs both a reason and an existing entry to correct. That entry may be billed,
    // as isOpen is not asked here.
    insist(record.correction_reason && findRow(workspace, "time_entry", record.correction_of));
  }
  if (timerId) {
    const session = insistFound(findRow(workspace, "time_session", timerId));
    // A running session must be stopped first, and a reviewed one is refused, so the same session
    // can't be saved twice.
    insist(session.values.status === "needs_review", "not_stopped");
    changeRow(workspace, session, { status: "reviewed" });
  }
  addRow(workspace, "time_entry", {
    ...record,
    actor: ACCOUNT.id,
    client_id: trip.values.client_id ?? null,
    status: "logged",
    billing_obligation_id: null,
    fee_id: null,
    correction_of: record.correction_of ?? null,
    correction_reason: record.correction_reason ?? null,
  });
}

/** Several entries at once, all or none. */
export function saveWeek(workspace: Workspace, values: Values): void {
  const { entries } = accept(
    z.strictObject({ entries: z.array(z.record(z.string(), z.unknown())).min(1) }),
    values,
  );
  // The shape above only asks for objects; saveTime checks the fields of each entry.
  for (const each of entries) saveTime(workspace, each);
}
