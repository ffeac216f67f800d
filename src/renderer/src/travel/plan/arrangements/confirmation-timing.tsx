/*
 * Collects the date and time that a supplier confirmed and compares them with the approved
 * arrangement as they are typed. The caller owns both values and receives each change by key. A
 * single issue, worked out on every render, decides which inputs are marked invalid and which
 * feedback appears. Nothing here stops a form from being sent with a mismatch; that is up to the
 * caller.
 */
import { Field } from "@renderer/kit/field";
import { Fields } from "@renderer/kit/fields";
import type { BookingTask } from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";
import { confirmationTimingIssue, outsideTripDates } from "@shared/travel/trip-presentation";
import { Calendar } from "lucide-react";
import { useId } from "react";
import { useTranslation } from "react-i18next";
import { useTripDay } from "./use-trip-day";
import { WarningLine } from "./warning-line";

const SHORT: Intl.DateTimeFormatOptions = { dateStyle: "medium" };

interface ConfirmationTimingProps {
  task: BookingTask;
  /**
   * Null when there are no trip dates to compare with. They are checked against the approved date,
   * not the entered one.
   */
  dates: TripOperationState["tripDates"] | null;
  /** Each text is empty until it's entered. */
  value: { date: string; time: string };
  onChange(key: "date" | "time", text: string): void;
}

/** When the supplier says that a booking takes place, held against the approved plan. For use in a form. */
export function ConfirmationTiming({ task, dates, value, onChange }: ConfirmationTimingProps) {
  const { t } = useTranslation();
  const dayText = useTripDay(SHORT);
  // Generated ids keep the descriptions apart when the component is on a page more than once. Both
  // inputs refer to the same help and feedback.
  const helpId = useId();
  const feedbackId = useId();
  const { title, expected } = task;
  const issue = confirmationTimingIssue(expected, value);
  // The issue `date` marks only the date as invalid, and `date-time` marks both. For `incomplete`
  // and `missing-plan` neither is marked, and `undefined` leaves the attribute out altogether.
  const field = (key: "date" | "time") => ({
    type: key,
    value: value[key],
    required: true,
    "aria-describedby": `${helpId} ${feedbackId}`,
    "aria-invalid": issue === key || issue === "date-time" || undefined,
    onChange: ({ target }: { target: HTMLInputElement }) => onChange(key, target.value),
  });

  // The status region is drawn even when it is empty, so that screen readers can announce the
  // feedback once it appears inside. An incomplete entry gets a plain hint, while a missing plan
  // or a mismatch gets a warning. The mismatch text names the entered and approved values side by
  // side, also when only one of them differs.
  return (
    <Fields data-span="full">
      <div data-span="full" className="grid gap-1">
        <p className="lineup quiet">
          <Calendar className="icon" />
          {t("tripOps.approvedArrangement")} · {title}
        </p>
        <strong className="strong">
          {dayText(expected?.date)} · {expected?.time || t("tripOps.timeUnknown")}
        </strong>
        {outsideTripDates(expected?.date, dates) && (
          <WarningLine>
            {t("tripEvidence.approvedOutsideTripDates", {
              start: dayText(dates?.start),
              end: dayText(dates?.end),
            })}
          </WarningLine>
        )}
      </div>
      <p id={helpId} className="quiet">
        {t("tripEvidence.checkTiming")}
      </p>
      <Field label={t("tripOps.confirmedDate")} {...field("date")} />
      <Field label={t("tripOps.confirmedTime")} {...field("time")} />
      <div id={feedbackId} data-span="full" role="status">
        {issue === "incomplete" && <p>{t("tripEvidence.enterTiming")}</p>}
        {issue === "missing-plan" && <WarningLine>{t("tripEvidence.missingPlanTiming")}</WarningLine>}
        {(issue === "date" || issue === "time" || issue === "date-time") && (
          <>
            <WarningLine>
              {t("tripEvidence.timingMismatch", {
                enteredDate: dayText(value.date),
                enteredTime: value.time,
                approvedDate: dayText(expected?.date),
                approvedTime: expected?.time,
              })}
            </WarningLine>
            <p className="quiet mt-1">{t("tripEvidence.resolveTiming")}</p>
          </>
        )}
      </div>
    </Fields>
  );
}
