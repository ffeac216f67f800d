import { OperationDialog } from "@renderer/records/operations/operation-dialog";
import { sendOperation } from "@renderer/records/operations/send-operation";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import type { TimesheetProps } from "./timesheet-props";
import type { WeekBatch } from "./week-grid";

interface WeekReviewProps extends Omit<TimesheetProps, "refresh"> {
  batch: WeekBatch;
  onSaved(): void;
  /** Told whether it was refused because the timesheet has changed since the hours were typed. */
  close(isOutdated: boolean): void;
}

/** Saves the hours of a week, all or none. */
export function WeekReview({ workspaceId, model, state, batch, onSaved, close }: WeekReviewProps) {
  const { t } = useTranslation();
  const [isOutdated, setOutdated] = useState(false);

  async function save(requestId: string) {
    const reply = await sendOperation(workspaceId, state, {
      requestId,
      model,
      action: "save-week",
      values: () => ({ entries: batch }),
    });
    setOutdated(!reply.ok && reply.definitive && reply.error === "conflict");
    return reply;
  }

  return (
    <OperationDialog
      title={t("travelTime.reviewWeek")}
      hint={t("travelTime.weekSaveHint")}
      save={save}
      onSaved={onSaved}
      close={() => close(isOutdated)}
    >
      <ul data-span="full" className="tabular-nums">
        {batch.map(({ trip_id, activity, date, title, duration_seconds }) => (
          <li key={`${trip_id} ${activity} ${date}`}>
            {[date, title, `${(duration_seconds / 3600).toFixed(2)} ${t("travelTime.hours")}`].join(" · ")}
          </li>
        ))}
      </ul>
    </OperationDialog>
  );
}
