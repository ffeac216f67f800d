/*
 * Lists the work of one trip order, a row for each change and then one for each task that no
 * change covers, in the order that workRows gives. A row looks up its item in the observed trip
 * data, which decides whether its title can be opened, and shows its description, leg, date
 * warning and planning details. Where the draft may be edited, a row with a change also gets
 * buttons, whose clicks go up through onDraftAction. The components here keep no state of their
 * own.
 */
import { Button } from "@renderer/kit/button";
import { Toolbar } from "@renderer/kit/toolbar";
import type { ZolReference } from "@shared/content/workspace-references";
import type { BookingTask, PlanChange, TripOrder } from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";
import { legOf } from "@shared/travel/item-leg";
import { plannedDeparture } from "@shared/travel/trip-presentation";
import { Pencil } from "lucide-react";
import { useTranslation } from "react-i18next";
import { TripDateWarning } from "./arrangements/trip-date-warning";
import { TripPlanningDetails } from "./bookings/trip-planning-details";
import { ChangeDescription, PlanItemTitle } from "./change-description";
import { workRows } from "./work-rows";

/**
 * "add-item" edits an item that the draft itself adds, "propose" edits any other change that isn't
 * a removal, and "discard-change" drops the change.
 */
type DraftAction = "add-item" | "propose" | "discard-change";

interface TripWorkItemsProps {
  order: TripOrder;
  /**
   * Without it the rows still show, but with no link, no leg and no planned departure from the
   * trip.
   */
  data?: TripOperationState | null;
  /** The order is the working draft, and the user may change it here. */
  canEditDraft?: boolean;
  /**
   * Holds back the draft buttons only; titles can still be opened.
   */
  disabled?: boolean;
  onDraftAction(name: DraftAction, change: PlanChange): void;
  onRecord(reference: ZolReference): void;
  /** Only the work on this booking. */
  bookingId?: string;
  workspaceId: string;
  /** The workspace's name on screen. */
  workspaceName: string;
}

/** What an order changes, and the bookings it leaves to make. */
export function TripWorkItems({
  order,
  data,
  canEditDraft,
  disabled,
  onDraftAction,
  onRecord,
  bookingId,
  workspaceId,
  workspaceName,
}: TripWorkItemsProps) {
  // Only the first task of a row is taken. A row without a change holds exactly one, and a row
  // with a change is described by the change instead.
  return (
    <ul className="items ruled">
      {workRows(order, bookingId).map(({ key, itemId, change, tasks: [task] }) => {
        // An item that isn't among the observed ones has no reference, so its title gets no
        // handler to open it.
        const reference = data?.observed.items.find(({ id }) => id === itemId)?.reference;
        const open = reference && (() => onRecord(reference));
        const leg = data && change && legOf(data, { id: itemId, planning: change.details });
        // The warning checks the date after the change, or the task's expected date where there is
        // no change. An end date in the change's details wins over the departure planned in the
        // data. The negative tabIndex lets code focus a row without adding it to the tab order.
        return (
          <li key={key} className="item" data-booking-id={itemId} tabIndex={-1}>
            <div className="text">
              {change && <ChangeDescription change={change} onOpen={open} />}
              {!change && task && <TaskDescription task={task} onOpen={open} />}
              {leg && <p className="quiet">{leg.label}</p>}
              <TripDateWarning
                date={change ? change.after?.date : task?.expected?.date}
                departure={change?.details?.endDate ?? (data && plannedDeparture(data, itemId))}
                dates={data?.tripDates}
              />
              <TripPlanningDetails details={change?.details} workspaceId={workspaceId} name={workspaceName} />
              {change && canEditDraft && (
                <DraftActions change={change} disabled={disabled} onAction={onDraftAction} />
              )}
            </div>
          </li>
        );
      })}
    </ul>
  );
}

/**
 * Describes a task that stands alone. A removal gets one fixed text. Otherwise date and time fall
 * back separately when missing or empty, so a task with a date but no time shows that date beside
 * the text for an unknown time.
 */
function TaskDescription({ task, onOpen }: { task: BookingTask; onOpen?(): void }) {
  const { t } = useTranslation();
  const { title, operation, expected } = task;
  return (
    <>
      <PlanItemTitle title={title} onOpen={onOpen} />
      <p className="soft">
        {operation === "remove"
          ? t("tripOps.cancelArrangement")
          : `${expected?.date || t("tripOps.notScheduled")} · ${expected?.time || t("tripOps.timeUnknown")}`}
      </p>
    </>
  );
}

interface DraftActionsProps {
  change: PlanChange;
  disabled?: boolean;
  onAction(name: DraftAction, change: PlanChange): void;
}

/**
 * A removal has nothing to edit, so it can only be discarded. Both buttons hand over the whole
 * change, not just its id.
 */
function DraftActions({ change, disabled, onAction }: DraftActionsProps) {
  const { t } = useTranslation();
  const { operation } = change;
  return (
    <Toolbar className="mt-1">
      {operation !== "remove" && (
        <Button
          size="short"
          icon={Pencil}
          disabled={disabled}
          onClick={() => onAction(operation === "add" ? "add-item" : "propose", change)}
        >
          {t("tripOps.editDraftItem")}
        </Button>
      )}
      <Button size="short" disabled={disabled} onClick={() => onAction("discard-change", change)}>
        {t("tripOps.discardChange")}
      </Button>
    </Toolbar>
  );
}
