/*
 * Puts together the history of one booking from the orders and tasks that mention it. Activities,
 * delivery attempts, evidence, added files, acceptance and approval are each turned into the same
 * event shape, then joined and sorted by time. `filesOfEvents` takes such a list and keeps the
 * first mention of each file, so it relies on the order it is given.
 */
import type { EvidenceAttachment } from "@shared/records/evidence-files";
import type {
  BookingEvidence,
  BookingTask,
  PlanChange,
  TripOrder,
} from "@shared/records/trip-operation-state";
import { bookingOfChange } from "@shared/travel/trip-presentation";

export type BookingEventKind =
  | "approval"
  | "email"
  | "call"
  | "note"
  | "sent"
  | "failed"
  | "uncertain"
  | "confirmed"
  | "cancelled"
  | "attached"
  | "verified";

export interface BookingEvent {
  kind: BookingEventKind;
  /**
   * Events are sorted by this as text, so all times must be written in one form whose text order
   * is also their order in time.
   */
  at: string;
  by: string;
  note: string;
  /** Of an approval: for whom it was given, the version it made, and what it changed about the booking. */
  client?: string;
  version?: number;
  changes?: PlanChange[];
  /** The event tells what became of an earlier attempt. */
  reconciled?: boolean;
  /** The service, as the supplier confirmed it. */
  date?: string | null;
  time?: string | null;
  attachments?: EvidenceAttachment[];
}

/**
 * An outcome other than "sent" or "failed" becomes "uncertain", so an unfamiliar one isn't taken
 * for a success.
 */
const attemptKind = (outcome: string): BookingEventKind =>
  outcome === "sent" || outcome === "failed" ? outcome : "uncertain";

/**
 * The evidence's other fields are spread first, so that the kind and note set here win. Any
 * outcome but "cancelled" reads as confirmed.
 */
const evidenceEvent = ({ outcome, reference, ...evidence }: BookingEvidence): BookingEvent => ({
  ...evidence,
  kind: outcome === "cancelled" ? "cancelled" : "confirmed",
  note: reference,
});

/**
 * Each list may be absent and then adds nothing. The evidence in force is kept apart from its
 * history and follows it here, which settles their order if both bear the same time.
 */
function taskEvents(task: BookingTask): BookingEvent[] {
  const { activities = [], attempts = [], evidenceHistory = [], evidence, evidenceAdditions = [] } = task;
  const events: BookingEvent[] = [
    ...activities,
    ...attempts.map(({ outcome, reference, ...attempt }) => ({
      ...attempt,
      kind: attemptKind(outcome),
      note: reference,
    })),
    ...evidenceHistory.map(evidenceEvent),
    ...(evidence ? [evidenceEvent(evidence)] : []),
    ...evidenceAdditions.map(({ reference, ...addition }) => ({
      ...addition,
      kind: "attached" as const,
      note: reference,
    })),
  ];
  // All three are needed, since an event must have a time and a person; an accepted task lacking
  // either gives no event.
  if (task.accepted && task.acceptedAt && task.acceptedBy)
    events.push({ kind: "verified", at: task.acceptedAt, by: task.acceptedBy, note: "" });
  return events;
}

function approvalEvents(order: TripOrder, itemId: string): BookingEvent[] {
  if (!order.approval) return [];
  const { at, by, note, clientName } = order.approval;
  // An order can change several bookings, so only the changes that belong to this one are kept.
  // The approval is listed even if none are left.
  const changes = order.changes.filter((change) => bookingOfChange(order, change) === itemId);
  return [{ kind: "approval", at, by, note, client: clientName, version: order.version, changes }];
}

/** What happened to one booking in these orders, oldest first. */
export function bookingEvents(orders: TripOrder[], itemId: string): BookingEvent[] {
  return orders
    .flatMap((order) => {
      // An order without a task for the item adds nothing, not even its approval. With one, the
      // approval goes in first, and as sorting is stable it stays ahead of its tasks' events at
      // the same time.
      const tasks = order.tasks.filter((task) => task.itemId === itemId);
      return tasks.length > 0 ? [...approvalEvents(order, itemId), ...tasks.flatMap(taskEvents)] : [];
    })
    .sort((a, b) => a.at.localeCompare(b.at));
}

/** Each file once, where it came first. */
export function filesOfEvents(events: BookingEvent[]): EvidenceAttachment[] {
  // A map keeps the order in which keys were first set, so files A, B and A again come out as A,
  // B, with A as first mentioned.
  const files = new Map<string, EvidenceAttachment>();
  for (const file of events.flatMap(({ attachments = [] }) => attachments))
    if (!files.has(file.reference.recordId)) files.set(file.reference.recordId, file);
  return [...files.values()];
}
