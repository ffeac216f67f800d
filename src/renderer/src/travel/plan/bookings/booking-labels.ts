/*
 * Turns booking statuses, event kinds and advisor actions into text, each through a table of
 * translation keys and a function that looks the key up and translates it. The caller passes its
 * own translate function, so no hook is needed here. The tables are typed by their unions, so a
 * new member without a key fails to compile.
 */
import type { TextKey, Translate } from "@shared/i18n/translate";
import type { AdvisorWorkRow, BookingStatus } from "@shared/travel/trip-presentation";
import type { BookingEventKind } from "./booking-events";

const STATUS: Record<BookingStatus, TextKey> = {
  verified: "tripOps.accepted",
  confirmed: "bookingOverview.verifyNext",
  cancelled: "bookingOverview.verifyCancellation",
  awaiting: "tripOps.pendingSupplier",
  notRequested: "tripOps.requestNotSent",
  failed: "tripOps.failed",
  uncertain: "tripOps.uncertain",
  recheck: "tripOps.recheckEvidence",
  observed: "bookingOverview.reviewBooking",
};

/**
 * Some keys also serve as statuses above: "failed" and "uncertain" read the same in the history as
 * on a booking's badge, so a new wording for one changes both.
 */
const EVENTS: Record<BookingEventKind, TextKey> = {
  approval: "bookingHistory.approved",
  sent: "tripOps.requestDelivery",
  failed: "tripOps.failed",
  uncertain: "tripOps.uncertain",
  confirmed: "tripOps.supplierEvidence",
  cancelled: "tripOps.cancellationEvidence",
  attached: "bookingHistory.attached",
  verified: "tripOps.outcomeAcceptance",
  email: "bookingActivity.emailRecorded",
  call: "bookingActivity.callRecorded",
  note: "bookingActivity.noteRecorded",
};

const ACTIONS: Record<AdvisorWorkRow["action"], TextKey> = {
  request: "advisorWork.request",
  cancel: "advisorWork.cancel",
  followUp: "advisorWork.followUp",
  reconcile: "advisorWork.reconcile",
  verify: "advisorWork.verify",
  recheck: "advisorWork.recheck",
  review: "advisorWork.review",
  done: "advisorWork.done",
};

/** Where a booking stands, with what to do next. */
export const bookingStatusLabel = (status: BookingStatus, t: Translate) => t(STATUS[status]);

export const bookingEventLabel = (kind: BookingEventKind, t: Translate) => t(EVENTS[kind]);

export const advisorActionLabel = (action: AdvisorWorkRow["action"], t: Translate) => t(ACTIONS[action]);
