/*
 * Shows a single booking by bringing together three views of it: the item passed in, the observed
 * item with the same id, and the latest task among the orders. The comparison sets plan against
 * supplier, and the task feeds progress, actions and history. Each of the lookups may find
 * nothing, and the page then leaves out or replaces the part that depends on it.
 */
import { Fact, Facts } from "@renderer/kit/facts";
import { Head } from "@renderer/kit/head";
import type { TripArrangement } from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";
import { latestBookingTask } from "@shared/travel/trip-presentation";
import { useTranslation } from "react-i18next";
import { BookingHistory } from "../bookings/booking-history";
import { TripPlanningDetails } from "../bookings/trip-planning-details";
import { BookingActions } from "./booking-actions";
import { BookingProgress } from "./booking-progress";
import { itemKind } from "./item-kind";
import type { TripArrangementsProps } from "./trip-arrangements-props";
import { TripDateWarning } from "./trip-date-warning";
import { TripItemTypeIcon } from "./trip-item-type-icon";
import { useTripDay } from "./use-trip-day";

interface BookingDetailProps {
  item: TripArrangement;
  state: TripOperationState;
  /**
   * Carries the settings and callbacks of the surrounding list, including the planned items that
   * decide whether this one is still in the plan.
   */
  view: TripArrangementsProps;
}

/** One booking: what is planned, what the supplier confirmed, and the work on it. */
export function BookingDetail({ item, state, view }: BookingDetailProps) {
  const { t } = useTranslation();
  const { workspaceId, workspaceName, planned, disabled, onAction, onRecord } = view;
  const { orders } = state.data;
  // Holds the task with its order, and is spread into the actions and the history below. Without
  // one, a line says that no work is recorded.
  const governing = latestBookingTask(orders, item.id);
  // Undefined when the observed records lack this booking; the supplier line and the supplier's
  // side of the comparison then stay out.
  const actual = state.observed.items.find(({ id }) => id === item.id);
  // A booking can be shown after it has left the plan. Its date is then no longer checked against
  // those of the trip.
  const isPlanned = planned.some(({ id }) => id === item.id);
  // With a `tabIndex` of -1 the article can be focused from code without becoming a stop for the
  // Tab key.
  return (
    <article className="grid gap-5" data-booking-id={item.id} tabIndex={-1}>
      <div className="grid gap-2">
        <Head
          title={item.title}
          lead={
            <span className="mt-1 self-start">
              <TripItemTypeIcon kind={itemKind(item, view)} />
            </span>
          }
          line={actual?.supplier}
          className="mb-0"
        />
        <TripPlanningDetails details={item.planning} workspaceId={workspaceId} name={workspaceName} />
      </div>
      <Comparison item={item} actual={actual} isPlanned={isPlanned} state={state} />
      {isPlanned && (
        <TripDateWarning date={item.date} departure={item.planning?.endDate} dates={state.tripDates} />
      )}
      {governing ? (
        <>
          <BookingProgress task={governing.task} actual={actual} />
          <BookingActions {...governing} actual={actual} disabled={disabled} onAction={onAction} />
          <BookingHistory
            {...governing}
            orders={orders}
            disabled={disabled}
            onAction={onAction}
            onRecord={onRecord}
          />
        </>
      ) : (
        <section>
          <Head of="group" title={t("bookingHistory.title")} className="mb-1" />
          <p className="quiet">{t("bookingOverview.noRecordedWork")}</p>
        </section>
      )}
    </article>
  );
}

interface ComparisonProps {
  item: TripArrangement;
  actual?: TripArrangement;
  /**
   * When false, the plan's side says that the booking was removed instead of giving its old date.
   */
  isPlanned: boolean;
  state: TripOperationState;
}

function Comparison({ item, actual, isPlanned, state: { data } }: ComparisonProps) {
  const { t } = useTranslation();
  const dayText = useTripDay();
  // Empty parts are dropped, so a booking with a day but no time shows the day without a trailing
  // dot.
  const when = ({ date, time }: TripArrangement) => [dayText(date), time].filter(Boolean).join(" · ");
  // Looks at the current version only. An earlier approved version doesn't count, and if no
  // version matches, the arrangement is labelled as observed.
  const isApproved = data.versions.find(({ number }) => number === data.current)?.kind === "approved";
  // The supplier's side appears only for the statuses `confirmed` and `cancelled`. A cancellation
  // is stated without a date, as the old one no longer applies.
  return (
    <Facts variant="stacked" className="grid-cols-2">
      <Fact label={t(isApproved ? "tripOps.approvedArrangement" : "tripOps.observed")}>
        {isPlanned ? when(item) : t("tripOps.removedFromPlan")}
      </Fact>
      {(actual?.status === "confirmed" || actual?.status === "cancelled") && (
        <Fact label={t("tripOps.supplierConfirmedArrangement")}>
          {actual.status === "cancelled" ? t("tripOps.cancellationConfirmed") : when(actual)}
        </Fact>
      )}
    </Facts>
  );
}
