import type {
  BookingTask,
  PlanChange,
  TripArrangement,
  TripOrder,
  TripTiming,
} from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";

// What a trip's state means for those who work on it. The service decides: these rules only say what to show and offer.

type Maybe<Value> = Value | null | undefined;

export type BookingStatus =
  | "verified"
  | "confirmed"
  | "cancelled"
  | "awaiting"
  | "notRequested"
  | "failed"
  | "uncertain"
  | "recheck"
  | "observed";

const UNANSWERED = {
  sent: "awaiting",
  pending: "notRequested",
  failed: "failed",
  uncertain: "uncertain",
} as const satisfies Record<BookingTask["delivery"], BookingStatus>;

/** Whether the booking reads as the plan has it, and hasn't changed since its confirmation was checked. */
function isAsPlanned(actual: Maybe<TripArrangement>, task: BookingTask): boolean {
  if (!actual || (task.observedRevision && task.observedRevision !== actual.revision)) return false;
  if (task.operation === "remove") return actual.status === "cancelled";
  const { date, time } = task.expected;
  return actual.status === "confirmed" && actual.date === date && actual.time === time;
}

/** Where a booking stands, by its record and the task that governs it. */
export function bookingStatus(actual: Maybe<TripArrangement>, task: Maybe<BookingTask>): BookingStatus {
  if (!task) {
    const status = actual?.status;
    return status === "confirmed" || status === "cancelled" ? status : "observed";
  }
  if (!task.evidence) return UNANSWERED[task.delivery];
  if (!isAsPlanned(actual, task)) return "recheck";
  if (task.accepted) return "verified";
  return task.operation === "remove" ? "cancelled" : "confirmed";
}

export interface BookingWorkState {
  status: BookingStatus;
  group: "done" | "review" | "attention" | "progress";
  /** Steps taken, of those there are: the request, its confirmation, the comparison with the plan. */
  completed: number;
  total: number;
}

const NEEDS_ATTENTION: BookingStatus[] = ["notRequested", "failed", "uncertain", "recheck"];

function workGroup(status: BookingStatus, task: Maybe<BookingTask>): BookingWorkState["group"] {
  if (status === "verified") return "done";
  if (!task || task.supersededBy) return "review";
  return NEEDS_ATTENTION.includes(status) ? "attention" : "progress";
}

export function bookingWorkState(actual: Maybe<TripArrangement>, task: Maybe<BookingTask>): BookingWorkState {
  const status = bookingStatus(actual, task);
  const group = workGroup(status, task);
  if (!task) return { status, group, completed: 0, total: 0 };
  // A confirmation that was there already needed no request.
  const wasRequested = task.evidence?.source !== "existing_confirmation";
  const steps = [
    wasRequested && task.delivery === "sent",
    task.evidence && status !== "recheck",
    status === "verified",
  ];
  return { status, group, completed: steps.filter(Boolean).length, total: wasRequested ? 3 : 2 };
}

type BookingAction = "delivery" | "reconcile" | "evidence" | "accept";

const AFTER_DELIVERY = {
  sent: "evidence",
  pending: "delivery",
  failed: "delivery",
  uncertain: "reconcile",
} as const satisfies Record<BookingTask["delivery"], BookingAction>;

/** What to record next on a task. */
export function nextBookingAction(
  task: BookingTask,
  actual: Maybe<TripArrangement>,
): BookingAction | undefined {
  if (task.accepted || task.supersededBy) return undefined;
  if (task.evidence) return bookingStatus(actual, task) === "recheck" ? "evidence" : "accept";
  return AFTER_DELIVERY[task.delivery];
}

/** The task that a booking's status comes from: the last one that wasn't cancelled. Earlier ones are history. */
export function latestBookingTask(
  orders: TripOrder[],
  itemId: string,
): { order: TripOrder; task: BookingTask } | undefined {
  for (const order of orders.toReversed()) {
    const task =
      order.status === "cancelled" ? undefined : order.tasks.findLast((each) => each.itemId === itemId);
    if (task) return { order, task };
  }
  return undefined;
}

/** The booking that a change is about. Until its order is approved, an addition has none. */
export const bookingOfChange = ({ bindings }: TripOrder, { id }: PlanChange): string => bindings?.[id] ?? id;

export interface AdvisorWorkRow {
  itemId: string;
  title: string;
  supplier: string | null;
  action: "request" | "cancel" | "followUp" | "reconcile" | "verify" | "recheck" | "review" | "done";
  due: string | null;
}

function advisorAction(actual: TripArrangement, task: Maybe<BookingTask>): AdvisorWorkRow["action"] {
  if (!task || task.supersededBy) return "review";
  const status = bookingStatus(actual, task);
  if (status === "verified") return "done";
  if (status === "recheck") return "recheck";
  if (task.evidence) return "verify";
  if (task.delivery === "uncertain") return "reconcile";
  if (task.delivery === "sent") return "followUp";
  return task.operation === "remove" ? "cancel" : "request";
}

const turnOf = ({ action }: AdvisorWorkRow) => ({ followUp: 1, done: 2 })[action as string] ?? 0;

/** What the advisor has to do for each booking: first what is up to them, then what waits for a supplier. */
export function advisorWorkRows({ data, observed }: TripOperationState): AdvisorWorkRow[] {
  return observed.items
    .map((actual): AdvisorWorkRow => {
      const { id: itemId, title, supplier } = actual;
      const governing = latestBookingTask(data.orders, itemId);
      const due = governing?.order.workEnd || null;
      return { itemId, title, supplier, action: advisorAction(actual, governing?.task), due };
    })
    .sort(
      (a, b) =>
        turnOf(a) - turnOf(b) ||
        (a.due ?? "9999").localeCompare(b.due ?? "9999") ||
        a.title.localeCompare(b.title),
    );
}

/** Something is left to do. */
export const isOpenWork = ({ action }: AdvisorWorkRow): boolean => action !== "done";

/** Its changes are proposed, and not approved yet. */
export const isTripDraft = ({ status }: TripOrder): boolean => status === "draft" || status === "reviewed";

export const workingTripDraft = (orders: TripOrder[]): TripOrder | undefined => orders.find(isTripDraft);

export const hasPendingTripWork = ({ status, tasks }: TripOrder): boolean =>
  status === "approved" && tasks.some(({ accepted, supersededBy }) => !accepted && !supersededBy);

/** The number that the next approval makes the current one. Drafts don't count. */
export const nextTripPlanVersion = ({ data }: TripOperationState): number => data.current + 1;

/** Changes that can't be approved yet. */
export const unscheduledTripChanges = (order: Maybe<TripOrder>): PlanChange[] =>
  (order?.changes ?? []).filter(
    ({ operation, after }) => operation !== "remove" && !(after?.date && after.time),
  );

export function outsideTripDates(
  date: Maybe<string>,
  dates: Maybe<TripOperationState["tripDates"]>,
): boolean {
  if (!date || !dates) return false;
  return Boolean((dates.start && date < dates.start) || (dates.end && date > dates.end));
}

type ConfirmationTimingIssue = "missing-plan" | "incomplete" | "date-time" | "date" | "time";

/** Why a supplier's confirmation doesn't confirm the approved plan. */
export function confirmationTimingIssue(
  expected: Maybe<TripTiming>,
  entered: { date: string; time: string },
): ConfirmationTimingIssue | undefined {
  if (!expected?.date || !expected.time) return "missing-plan";
  if (!entered.date || !entered.time) return "incomplete";
  const isOtherTime = entered.time !== expected.time;
  if (entered.date !== expected.date) return isOtherTime ? "date-time" : "date";
  return isOtherTime ? "time" : undefined;
}

/** Whether a booking of that status still stands. */
export const isMeantToHappen = (status: unknown): boolean => status !== "cancelled" && status !== "dropped";

/** The items of a plan version, of the current one if none is named. */
export function plannedItems(
  { data, observed }: TripOperationState,
  version = data.current,
): TripArrangement[] {
  return (
    data.versions.find(({ number }) => number === version)?.items ??
    observed.items.filter(({ status }) => isMeantToHappen(status))
  );
}

/** When a stay of the current plan ends. A change that moves it tells only of its arrival. */
export const plannedDeparture = (state: TripOperationState, itemId: string): Maybe<string> =>
  plannedItems(state).find(({ id }) => id === itemId)?.planning?.endDate;

/** What is undated comes last, and what has no time comes last on its day. */
const whenOf = ({ date, time }: Partial<TripTiming>) => `${date || "9999"} ${time || "99:99"}`;

export const byServiceTime = (a: Partial<TripTiming>, b: Partial<TripTiming>): number =>
  Number(whenOf(a) > whenOf(b)) - Number(whenOf(a) < whenOf(b));
