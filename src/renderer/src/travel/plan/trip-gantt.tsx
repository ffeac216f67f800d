import { cx } from "@renderer/kit/class-names";
import { Disclosure } from "@renderer/kit/disclosure";
import type { TextKey } from "@shared/i18n/translate";
import type { BookingTask, TripOrder, TripPlanVersion } from "@shared/records/trip-operation-state";
import { hasPendingTripWork, isTripDraft } from "@shared/travel/trip-presentation";
import { Check, GitBranch } from "lucide-react";
import type { CSSProperties, ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { type GanttPlace, ganttScale, isScheduled, type ScheduledOrder } from "./gantt-scale";
import css from "./trip-gantt.module.css";
import { TripOrderTitle } from "./trip-order-title";

interface TripGanttProps {
  orders: TripOrder[];
  versions: TripPlanVersion[];
  /** Only the tasks of this booking. */
  bookingId?: string;
  onWork(itemId: string, orderId: string): void;
}

/** When the advisor works on the changes of a trip. It says nothing of when the services take place. */
export function TripGantt({ orders, versions, bookingId, onWork }: TripGanttProps) {
  const { t } = useTranslation();
  const scheduled = orders.filter(isScheduled);
  if (scheduled.length === 0)
    return (
      <div className="grid gap-1">
        <p className="quiet">{t("tripFlow.unscheduledWork")}</p>
        {orders.map(({ id, reason }) => (
          <p key={id}>{reason}</p>
        ))}
      </div>
    );

  const scale = ganttScale(scheduled);
  const baseline = versions.find(({ kind }) => kind === "observed");
  return (
    <div className="grid gap-2">
      {orders
        .filter((order) => !isScheduled(order))
        .map(({ id, reason }) => (
          <p key={id} className="quiet">
            {t("tripFlow.unscheduledWork")} · {reason}
          </p>
        ))}
      {baseline && (
        <p className="small quiet">
          {t("tripOps.baselineRecorded", {
            version: baseline.number,
            date: baseline.createdAt.slice(0, 10),
          })}
        </p>
      )}
      <div>
        <GanttRow>
          <span className="small quiet flex justify-between">
            <span>{scale.start}</span>
            <span>{scale.end}</span>
          </span>
        </GanttRow>
        {scheduled.map((order) => (
          <OrderGroup
            key={order.id}
            order={order}
            place={scale.place(order)}
            bookingId={bookingId}
            onWork={onWork}
          />
        ))}
      </div>
      <p className="small quiet">{t("tripOps.workDates")}</p>
    </div>
  );
}

interface OrderGroupProps {
  order: ScheduledOrder;
  place: GanttPlace;
  bookingId?: string;
  onWork(itemId: string, orderId: string): void;
}

function OrderGroup({ order, place, bookingId, onWork }: OrderGroupProps) {
  const { t } = useTranslation();
  const { id, reason, workStart, workEnd, approval, version, tasks } = order;
  const milestone = approval ? t("tripOps.approvedMilestone", { version }) : t("tripOps.proposedMilestone");
  return (
    <Disclosure
      defaultOpen={isTripDraft(order) || hasPendingTripWork(order)}
      rememberAs={`gantt:${id}`}
      title={
        <GanttRow
          label={
            <>
              <GitBranch className="icon tiny text-dim" />
              <TripOrderTitle order={order} />
            </>
          }
        >
          <Bar place={place} approved={Boolean(approval)} tooltip={`${reason} · ${workStart} – ${workEnd}`}>
            {reason}
          </Bar>
        </GanttRow>
      }
    >
      <GanttRow label={<span className="soft">{milestone}</span>}>
        <span
          className={cx(css.milestone, !approval && css.proposed)}
          style={{ left: `${place.milestone}%` }}
          data-tooltip={approval?.at ?? milestone}
        >
          ◇
        </span>
      </GanttRow>
      {tasks
        .filter(({ itemId }) => !bookingId || itemId === bookingId)
        .map((task) => (
          <GanttRow
            key={task.id}
            label={
              <>
                {task.accepted && <Check className="icon tiny good" />}
                <button type="button" className="name-link" onClick={() => onWork(task.itemId, id)}>
                  {task.title}
                </button>
              </>
            }
          >
            <Bar place={place} approved tooltip={t("tripOps.workDates")}>
              {task.supersededBy
                ? t("tripDraft.workReplaced", { version: task.supersededBy.version })
                : t(taskLabel(task))}
            </Bar>
          </GanttRow>
        ))}
    </Disclosure>
  );
}

const REQUESTS: Record<BookingTask["delivery"], TextKey> = {
  sent: "tripOps.pendingSupplier",
  failed: "tripOps.failed",
  uncertain: "tripOps.uncertain",
  pending: "tripOps.requestNotSent",
};

function taskLabel({ accepted, evidence, delivery }: BookingTask): TextKey {
  if (accepted) return "tripOps.accepted";
  return evidence ? "tripOps.evidenceRecorded" : REQUESTS[delivery];
}

/** What a line is about, and its part of the track. */
function GanttRow({ label, children }: { label?: ReactNode; children: ReactNode }) {
  return (
    <span className={css.row}>
      <span className={css.label}>{label}</span>
      <span className={css.track}>{children}</span>
    </span>
  );
}

interface BarProps {
  place: GanttPlace;
  approved: boolean;
  tooltip: string;
  children: string;
}

function Bar({ place, approved, tooltip, children }: BarProps) {
  const { left, width } = place;
  const style = { "--left": `${left}%`, "--right": `${100 - left - width}%` } as CSSProperties;
  return (
    <span
      className={cx(css.bar, left > 50 && css.late, !approved && css.proposed)}
      style={style}
      data-tooltip={tooltip}
    >
      {children}
    </span>
  );
}
