/*
 * Draws one item of the plan as a row, along with the draft change that touches it, if there is
 * one. The item arrives with the draft's date, time and details already in it, so the row shows
 * the proposed values, and a line from the change's `before` tells the present timing. A draft
 * also swaps the badge and the buttons: its own badge and controls replace the booking status and
 * the plan's edit and remove buttons. The small components below share the view object for their
 * data and callbacks.
 */
import { Badge } from "@renderer/kit/badge";
import { Button } from "@renderer/kit/button";
import { cx } from "@renderer/kit/class-names";
import { IconButton } from "@renderer/kit/icon-button";
import type { TripArrangement } from "@shared/records/trip-operation-state";
import { bookingStatus, latestBookingTask } from "@shared/travel/trip-presentation";
import { Pencil, Trash2 } from "lucide-react";
import { memo } from "react";
import { useTranslation } from "react-i18next";
import { TripPlanningDetails } from "../bookings/trip-planning-details";
import { ArrangementRow } from "./arrangement-row";
import { CARD_STATUS } from "./card-status";
import { DraftBadge, DraftControls } from "./draft-controls";
import { itemKind } from "./item-kind";
import type { DraftChange } from "./itinerary-days";
import type { TripArrangementsProps } from "./trip-arrangements-props";
import { TripDateWarning } from "./trip-date-warning";
import { useTripDay } from "./use-trip-day";

interface PlannedItemProps {
  /** The item as the draft would have it. */
  item: TripArrangement;
  /**
   * Absent when the draft leaves the item alone. An addition doesn't come here, as it has no item.
   */
  draft?: DraftChange;
  /**
   * `memo` compares props by identity, so a new view object draws the row again, and so does the
   * fresh item that an amendment gets whenever the entries are built.
   */
  view: TripArrangementsProps;
}

/** An item of the plan, with what the working draft would do to it. */
export const PlannedItem = memo(function PlannedItem({ item, draft, view }: PlannedItemProps) {
  const { t } = useTranslation();
  const { id, title, time, date, planning, reference } = item;
  const { data, historical, workspaceId, workspaceName, onRecord, currentBookingId } = view;
  // The item's own planning comes first. In an older plan an item without a planned kind gets
  // null, so it isn't treated as a stay even if today's record says "lodging".
  const kind = itemKind(item, view);
  // A stay labels its time as check-in, and says so when its end date is missing.
  const isStay = kind === "lodging";
  return (
    <ArrangementRow
      data-booking-id={id}
      tabIndex={-1}
      time={time}
      timeLabel={t(isStay ? "tripOps.checkIn" : "tripOps.serviceTime")}
      kind={kind}
      title={
        id === currentBookingId ? (
          <strong className="wrap-anywhere">{title}</strong>
        ) : (
          <button type="button" className="name-link wrap-anywhere" onClick={() => onRecord(reference)}>
            {title}
          </button>
        )
      }
      badge={draft ? <DraftBadge draft={draft} /> : !historical && <StatusBadge item={item} view={view} />}
      actions={
        <>
          {draft ? (
            <DraftControls draft={draft} name={title} view={view} />
          ) : (
            view.canDraft && <PlanControls item={item} view={view} />
          )}
          <JourneyButton item={item} view={view} />
        </>
      }
    >
      {draft && <CurrentPlan draft={draft} />}
      <TripPlanningDetails details={planning} workspaceId={workspaceId} name={workspaceName} />
      {isStay && !planning?.endDate && <p className="small quiet">{t("tripOps.checkoutNotRecorded")}</p>}
      {!historical && <TripDateWarning date={date} departure={planning?.endDate} dates={data?.tripDates} />}
    </ArrangementRow>
  );
});

interface ItemProps {
  item: TripArrangement;
  view: TripArrangementsProps;
}

/** Where the booking stands. It leads to the work on it, if there is any. */
function StatusBadge({ item: { id, title }, view: { data, onWork } }: ItemProps) {
  const { t } = useTranslation();
  // The search runs over all orders, so the task found may belong to another order than the
  // draft's. It is undefined when no work exists for the item.
  const governing = latestBookingTask(data?.data.orders ?? [], id);
  const actual = data?.observed.items.find((each) => each.id === id);
  // What was observed and what the latest task says are weighed together, and either may be
  // missing, as both are while the data is absent.
  const { label, badge } = CARD_STATUS[bookingStatus(actual, governing?.task)];
  const status = t(label);
  // Without a governing task there is no order to open, so the status is plain text and not a
  // button.
  if (!governing) return <Badge variant={badge}>{status}</Badge>;
  return (
    <button
      type="button"
      className={cx("badge cursor-pointer", badge)}
      aria-label={t("tripOps.workNamed", { status, name: title })}
      data-tooltip={t("tripOps.viewBookingWork")}
      onClick={() => onWork(id, governing.order.id)}
    >
      {status}
    </button>
  );
}

/**
 * These buttons appear only for an item without a draft change. Once it has one, editing goes
 * through the draft's controls, so that a second proposal isn't started from the same row.
 */
function PlanControls({ item: { id, title }, view: { disabled, onPlanChange } }: ItemProps) {
  const { t } = useTranslation();
  return (
    <>
      <IconButton
        icon={Pencil}
        label={t("tripOps.editNamed", { name: title })}
        disabled={disabled}
        onClick={() => onPlanChange("propose", id)}
      />
      <IconButton
        icon={Trash2}
        label={t("tripOps.removeNamed", { name: title })}
        disabled={disabled}
        onClick={() => onPlanChange("remove-item", id)}
      />
    </>
  );
}

/**
 * Stands beside the other buttons whether or not there is a draft. A missing list of journeys
 * counts as an empty one, and the pressed element is passed on so that the journey can open next
 * to it.
 */
function JourneyButton({ item: { id }, view: { onExplore, journeyItemIds } }: ItemProps) {
  const { t } = useTranslation();
  if (!onExplore || !journeyItemIds?.includes(id)) return null;
  return (
    <Button size="short" onClick={({ currentTarget }) => onExplore(id, currentTarget)}>
      {t("journeyAtlas.explore")}
    </Button>
  );
}

/** What holds until the draft is approved. */
function CurrentPlan({ draft: { change } }: { draft: DraftChange }) {
  const { t } = useTranslation();
  const dayText = useTripDay();
  const { operation, before } = change;
  // A missing date and a missing time each get a text of their own: a `before` with a date but no
  // time gives that day with "tripOps.timeUnknown". A removal shows its own message and leaves
  // this timing unused.
  const timing = { date: dayText(before?.date), time: before?.time || t("tripOps.timeUnknown") };
  return (
    <p className="quiet">
      {operation === "remove" ? t("tripDraft.removalPending") : t("tripDraft.currentTiming", timing)}
    </p>
  );
}
