/*
 * Lists the hours of a week's batch for a last look and sends that batch as one "save-week"
 * operation when the dialog saves. The dialog hands in the request id, while the workspace and
 * state come from the timesheet's props.
 */
import { OperationDialog } from "@renderer/records/operations/operation-dialog";
import { sendOperation } from "@renderer/records/operations/send-operation";
import type { Renew } from "@renderer/records/operations/use-basis";
import { useTranslation } from "react-i18next";
import type { TimesheetProps } from "./timesheet-props";
import type { WeekBatch } from "./week-grid";

interface WeekReviewProps extends Pick<TimesheetProps, "workspaceId" | "state"> {
  batch: WeekBatch;
  /** Takes both over to the latest timesheet. */
  renew: Renew;
  onSaved(): void;
  close(): void;
}

/** Saves the hours of a week, all or none. */
export function WeekReview({ workspaceId, state, batch, renew, onSaved, close }: WeekReviewProps) {
  const { t } = useTranslation();
  return (
    <OperationDialog
      workspaceId={workspaceId}
      title={t("travelTime.reviewWeek")}
      hint={t("travelTime.weekSaveHint")}
      invalidHint={t("workspaceOps.invalidValues")}
      save={(requestId) =>
        sendOperation(workspaceId, state, {
          requestId,
          action: "save-week",
          // The whole batch goes out, the same one that the list shows, in whole seconds. Only the
          // list rounds to hundredths of an hour: 5000 seconds read as 1.39 there, but are sent as
          // 5000.
          values: () => ({ entries: batch }),
        })
      }
      renew={renew}
      onSaved={onSaved}
      close={close}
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
