/*
 * Offers the actions that fit the present state of a booking task and reports the chosen one with
 * its order and task. Logging an activity is open for any task that hasn't been replaced, while
 * the main button depends on `nextBookingAction`. Nothing is recorded here; the caller does that
 * in `onAction`.
 */
import { Badge } from "@renderer/kit/badge";
import { Button } from "@renderer/kit/button";
import { Toolbar } from "@renderer/kit/toolbar";
import type { TextKey } from "@shared/i18n/translate";
import type { BookingTask, TripArrangement, TripOrder } from "@shared/records/trip-operation-state";
import { bookingStatus, nextBookingAction } from "@shared/travel/trip-presentation";
import { TriangleAlert } from "lucide-react";
import { useTranslation } from "react-i18next";

export type TaskAction = "activity" | "reconcile" | "evidence" | "accept";

interface BookingActionsProps {
  order: TripOrder;
  task: BookingTask;
  /** The booking as its record reads now. */
  actual?: TripArrangement;
  /**
   * Blocks the buttons but leaves the badge visible.
   */
  disabled?: boolean;
  onAction(name: TaskAction, order: TripOrder, task: BookingTask): void;
}

/** What can be recorded about a booking now. */
export function BookingActions({ order, task, actual, disabled, onAction }: BookingActionsProps) {
  const { t } = useTranslation();
  const { supersededBy, accepted, operation } = task;
  // Work replaced by a newer plan version gets a line of text and no buttons, so nothing more can
  // be recorded on it from here.
  if (supersededBy)
    return <p className="quiet">{t("tripDraft.workReplaced", { version: supersededBy.version })}</p>;

  // Typed as a full record, so a new action won't compile without a label. Removing a booking asks
  // for a cancellation instead of a confirmation.
  const labels: Record<Exclude<TaskAction, "activity">, TextKey> = {
    reconcile: "tripOps.reconcile",
    evidence: operation === "remove" ? "tripOps.recordCancellation" : "tripOps.recordEvidence",
    accept: "tripOps.accept",
  };
  const next = nextBookingAction(task, actual);
  // Acceptance alone isn't enough for a good badge: an accepted task whose status is `recheck`
  // gets the warning instead.
  const isStale = bookingStatus(actual, task) === "recheck";
  return (
    <Toolbar>
      <Button disabled={disabled} onClick={() => onAction("activity", order, task)}>
        {t("bookingActivity.title")}
      </Button>
      {/* A sent request is recorded from the dialog that logs an activity. */}
      {next && next !== "delivery" && (
        <Button variant="primary" disabled={disabled} onClick={() => onAction(next, order, task)}>
          {t(labels[next])}
        </Button>
      )}
      {accepted && (
        <Badge variant={isStale ? "warn" : "good"}>
          {isStale && <TriangleAlert className="icon tiny" />}
          {t(isStale ? "tripOps.recheckEvidence" : "tripOps.accepted")}
        </Badge>
      )}
    </Toolbar>
  );
}
