/*
 * Turns the steps of a booking task into a translated progress display, or into a notice if the
 * task was replaced.
 */
import { Notice } from "@renderer/kit/notice";
import { Steps } from "@renderer/kit/steps";
import type { BookingTask, TripArrangement } from "@shared/records/trip-operation-state";
import { useTranslation } from "react-i18next";
import { bookingSteps, isDirectConfirmation } from "./booking-steps";

interface BookingProgressProps {
  task: BookingTask;
  /** The booking as its record reads now. */
  actual?: TripArrangement;
}

/** How far the work on a booking has come. */
export function BookingProgress({ task, actual }: BookingProgressProps) {
  const { t } = useTranslation();
  // Checked before any steps are worked out, since progress on replaced work would suggest that it
  // still counts.
  if (task.supersededBy)
    return <Notice>{t("tripDraft.workReplacedHint", { version: task.supersededBy.version })}</Notice>;
  const steps = bookingSteps(task, actual).map(({ label, done }) => ({ name: t(label), done }));
  // The extra line explains why a direct confirmation has no request step.
  return (
    <div className="grid gap-2">
      <Steps label={t("bookingOverview.title")} steps={steps} />
      {isDirectConfirmation(task) && <p className="small quiet">{t("tripOps.directConfirmationRecorded")}</p>}
    </div>
  );
}
