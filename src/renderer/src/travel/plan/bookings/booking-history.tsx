/*
 * Shows one booking's past: the files gathered from its events on top, then the events themselves,
 * newest first. The events are picked out of the orders by the task's item, and both the file list
 * and the entries come from that one result. Nothing is changed here: opening a file and asking to
 * add evidence are handed to the parent through onRecord and onAction.
 */
import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Item, Items } from "@renderer/kit/item";
import { TripEvidence } from "@renderer/travel/evidence/trip-evidence";
import { localTime } from "@renderer/util/local-time";
import type { ZolReference } from "@shared/content/workspace-references";
import type { BookingTask, TripOrder } from "@shared/records/trip-operation-state";
import { useTranslation } from "react-i18next";
import { changeSummary } from "../change-summary";
import { type BookingEvent, bookingEvents, filesOfEvents } from "./booking-events";
import { bookingEventLabel } from "./booking-labels";

interface BookingHistoryProps {
  order: TripOrder;
  task: BookingTask;
  /** All orders of the trip; without them, only the task's own order counts. */
  orders?: TripOrder[];
  disabled?: boolean;
  onAction(name: "attach-evidence", order: TripOrder, task: BookingTask): void;
  onRecord(reference: ZolReference): void;
}

/** What happened to a booking, and the files that prove it. */
export function BookingHistory({
  order,
  task,
  orders = [order],
  disabled,
  onAction,
  onRecord,
}: BookingHistoryProps) {
  const { t } = useTranslation();
  // The list is drawn in reverse and keyed by events.length - index, so three events get the keys
  // 3, 2 and 1 from the top. A fourth added at the end takes key 4, and the older entries keep
  // theirs.
  const events = bookingEvents(orders, task.itemId);
  const files = filesOfEvents(events);
  // The order tested is the task's own, even when the events come from several orders. Files can
  // still be listed without the button, since they are taken from the events and not from the
  // task.
  const canAdd = task.evidence && (order.status === "approved" || order.status === "implemented");
  return (
    <section className="grid gap-3" aria-label={t("bookingHistory.title")}>
      {(files.length > 0 || task.evidence) && (
        <div className="flex flex-wrap items-end justify-between gap-3">
          <TripEvidence attachments={files} onOpen={onRecord} />
          {canAdd && (
            <Button size="short" disabled={disabled} onClick={() => onAction("attach-evidence", order, task)}>
              {t("bookingHistory.addEvidence")}
            </Button>
          )}
        </div>
      )}
      <Disclosure
        title={t("bookingHistory.title")}
        note={t("bookingHistory.events", { count: events.length })}
        defaultOpen
        rememberAs={`history:${order.id}:${task.id}`}
      >
        {events.length === 0 ? (
          <p className="quiet">{t("bookingHistory.noEvents")}</p>
        ) : (
          <Items>
            {events.toReversed().map((event, index) => (
              <EventItem key={events.length - index} event={event} onRecord={onRecord} />
            ))}
          </Items>
        )}
      </Disclosure>
    </section>
  );
}

interface EventItemProps {
  event: BookingEvent;
  onRecord(reference: ZolReference): void;
}

function EventItem({ event, onRecord }: EventItemProps) {
  const { t, i18n } = useTranslation();
  // The defaults stand in only for undefined. The approver text always receives a version string,
  // and changes can be mapped without a check.
  const { kind, at, by, note, client, version = "", changes = [], reconciled, date, attachments } = event;
  // An empty time falls back too, because of the ||. The result is used only in the line that
  // needs a date, so an event without a date never says that its time is unknown.
  const time = event.time || t("tripOps.timeUnknown");
  return (
    <Item
      title={bookingEventLabel(kind, t)}
      beside={<time className="small quiet">{localTime(at, i18n.language)}</time>}
    >
      <span className="small quiet">
        {kind === "approval"
          ? t("bookingHistory.approver", { by, client, version })
          : t("bookingHistory.recordedBy", { by })}
      </span>
      {reconciled && <span>{t("bookingHistory.reconciled")}</span>}
      {date && <span>{t("bookingHistory.service", { date, time })}</span>}
      {changes.map((change) => (
        <span key={change.id}>{changeSummary(change, t)}</span>
      ))}
      {note && <p className="whitespace-pre-wrap wrap-anywhere">{note}</p>}
      <TripEvidence attachments={attachments} onOpen={onRecord} />
    </Item>
  );
}
