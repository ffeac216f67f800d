/*
 * Derives the labelled steps of a booking task from its delivery, evidence and acceptance. Whether
 * the booking needs a recheck is worked out once and overrides the later two steps, so both fall
 * back to open together.
 */
import type { TextKey } from "@shared/i18n/translate";
import type { BookingTask, TripArrangement } from "@shared/records/trip-operation-state";
import { bookingStatus } from "@shared/travel/trip-presentation";

interface BookingStep {
  label: TextKey;
  done: boolean;
}

/**
 * One label for each delivery state; only `sent` completes the step.
 */
const REQUESTS: Record<BookingTask["delivery"], TextKey> = {
  sent: "tripOps.requestDelivery",
  uncertain: "tripOps.uncertain",
  failed: "tripOps.failed",
  pending: "tripOps.requestNotSent",
};

function confirmationLabel({ evidence, operation }: BookingTask, isStale: boolean): TextKey {
  // Comes first, because evidence that needs a recheck must not read as a confirmation.
  if (isStale) return "tripOps.recheckEvidence";
  if (operation === "remove")
    return evidence ? "tripOps.cancellationEvidence" : "tripOps.awaitingCancellation";
  return evidence ? "tripOps.supplierEvidence" : "tripOps.pendingSupplier";
}

function verificationLabel({ accepted, evidence }: BookingTask, isStale: boolean): TextKey {
  // Evidence without acceptance still needs verification; with neither, verification waits for the
  // confirmation.
  if (accepted && !isStale) return "tripOps.outcomeAcceptance";
  return isStale || evidence ? "tripOps.needsVerification" : "tripOps.verifyAfterConfirmation";
}

/** A confirmation that was there already: nobody knows of a request. */
export const isDirectConfirmation = ({ evidence }: BookingTask) =>
  evidence?.source === "existing_confirmation";

/** From the request to the verified booking. */
export function bookingSteps(task: BookingTask, actual?: TripArrangement): BookingStep[] {
  // A sent request with evidence but no acceptance gives done, done, open. If the status turns to
  // `recheck`, it gives done, open, open, even when accepted.
  const { delivery, evidence, accepted } = task;
  const isStale = bookingStatus(actual, task) === "recheck";
  const request = { label: REQUESTS[delivery], done: delivery === "sent" };
  return [
    ...(isDirectConfirmation(task) ? [] : [request]),
    { label: confirmationLabel(task, isStale), done: Boolean(evidence) && !isStale },
    { label: verificationLabel(task, isStale), done: accepted && !isStale },
  ];
}
