/*
 * Lists a trip's bookings in groups, from those needing attention to those that are done, with
 * totals above. Until the operation state is there, only a waiting message appears; then
 * overviewRows joins items, plan and state into rows, and Bookings sorts them into groups by their
 * work state. Rows may appear bit by bit, so what is drawn comes from the shown rows while the
 * counts come from all of them. A click on a row passes its item id to the parent.
 */
import { Badge, type BadgeProps } from "@renderer/kit/badge";
import { Fact, Facts } from "@renderer/kit/facts";
import { Head } from "@renderer/kit/head";
import { Item, Items } from "@renderer/kit/item";
import { Waiting } from "@renderer/kit/waiting";
import { localTime } from "@renderer/util/local-time";
import { useGradualRows } from "@renderer/util/use-gradual-rows";
import type { TextKey } from "@shared/i18n/translate";
import type { TripArrangement } from "@shared/records/trip-operation-state";
import type { TripOperationState } from "@shared/records/zol-operations";
import type { BookingWorkState } from "@shared/travel/trip-presentation";
import { dayText } from "@shared/util/day-text";
import { Circle, CircleAlert, CircleCheck, Clock, type LucideIcon } from "lucide-react";
import { useTranslation } from "react-i18next";
import { bookingEventLabel, bookingStatusLabel } from "./booking-labels";
import { type OverviewRow, overviewRows } from "./overview-rows";

interface Group {
  name: BookingWorkState["group"];
  title: TextKey;
  icon: LucideIcon;
  /**
   * Without one, the badge gets an undefined variant, as in the progress and review groups.
   */
  badge?: BadgeProps["variant"];
}

/**
 * The order here is the order on screen, and also the order in which rows are handed to
 * useGradualRows.
 */
const GROUPS: Group[] = [
  { name: "attention", title: "bookingOverview.attention", icon: CircleAlert, badge: "warn" },
  { name: "progress", title: "bookingOverview.inProgress", icon: Clock },
  { name: "review", title: "bookingOverview.toReview", icon: Circle },
  { name: "done", title: "bookingOverview.complete", icon: CircleCheck, badge: "good" },
];

interface BookingOverviewProps {
  items: TripArrangement[];
  /** What the plan in force has; the others were taken out of it. */
  planned: TripArrangement[];
  /** None while it's being read. */
  data?: TripOperationState | null;
  onOpen(itemId: string): void;
}

/** Every booking of a trip, by how far the work on it has come. */
export function BookingOverview({ items, planned, data, onOpen }: BookingOverviewProps) {
  const { t } = useTranslation();
  if (!data) return <Waiting>{t("workspaceHub.loading")}</Waiting>;
  // Bookings is a component of its own because its useGradualRows call needs the rows, which exist
  // only past the early return. A hook below that return would break React's rule that hooks run
  // in the same order on each render.
  return <Bookings rows={overviewRows(items, planned, data)} onOpen={onOpen} />;
}

const inGroup = (rows: OverviewRow[], { name }: Group) => rows.filter(({ work }) => work.group === name);

function Bookings({ rows, onOpen }: { rows: OverviewRow[]; onOpen(itemId: string): void }) {
  const { t } = useTranslation();
  const { shown, isComplete } = useGradualRows(GROUPS.flatMap((group) => inGroup(rows, group)));
  // Counted from all rows, so the totals don't climb while rows are still appearing. With 5 rows
  // of which 2 are done, the facts read 2 and 3.
  const done = rows.filter(({ work }) => work.group === "done").length;
  return (
    <section
      className="grid gap-6"
      aria-label={t("bookingOverview.title")}
      data-navigation-ready={isComplete}
    >
      <div role="status">
        <Facts variant="across">
          <Fact label={t("bookingOverview.complete")}>{done}</Fact>
          <Fact label={t("bookingOverview.remaining")}>{rows.length - done}</Fact>
        </Facts>
      </div>
      {rows.length === 0 && <p className="quiet">{t("bookingOverview.empty")}</p>}
      {GROUPS.map((group) => {
        // Only rows already shown are drawn, while the heading counts the whole group: with 3 of 8
        // shown, it says 8.
        const members = inGroup(shown, group);
        // This also hides a group that has rows but none shown yet, so no heading stands over an
        // empty list.
        if (members.length === 0) return null;
        return (
          <div key={group.name}>
            <Head of="group" title={t(group.title)} count={inGroup(rows, group).length} />
            <Items>
              {members.map((row) => (
                <BookingItem key={row.item.id} row={row} group={group} onOpen={onOpen} />
              ))}
            </Items>
          </div>
        );
      })}
    </section>
  );
}

interface BookingItemProps {
  row: OverviewRow;
  group: Group;
  onOpen(itemId: string): void;
}

function BookingItem({ row, group, onOpen }: BookingItemProps) {
  const { t, i18n } = useTranslation();
  const { item, supplier, work, latest, removal } = row;
  const day = item.date && dayText(item.date, i18n.language, { month: "short", day: "numeric" });
  // Missing parts are dropped at both levels. With neither day nor time the inner join gives an
  // empty string, which the outer filter removes, so no stray separator is left. A day "Jun 12",
  // the time "09:00" and a supplier "Harbour" read "Jun 12 · 09:00 · Harbour".
  const facts = [
    [day, item.time].filter(Boolean).join(" · "),
    supplier,
    removal &&
      t(removal === "cancelling" ? "bookingOverview.cancellationPending" : "bookingOverview.removed"),
  ].filter(Boolean);
  return (
    <Item
      icon={group.icon}
      title={item.title}
      openLabel={t("bookingOverview.openNamed", { name: item.title })}
      onOpen={() => onOpen(item.id)}
      actions={
        <div className="grid max-w-1/2 justify-items-end gap-1 text-right">
          <Badge variant={group.badge}>{bookingStatusLabel(work.status, t)}</Badge>
          {work.total > 0 && (
            <span className="small quiet">
              {t("bookingOverview.steps", { done: work.completed, total: work.total })}
            </span>
          )}
        </div>
      }
    >
      {facts.length > 0 && <span className="small quiet">{facts.join(" · ")}</span>}
      {latest && (
        <span className="small quiet" data-tooltip={latest.note || undefined}>
          {bookingEventLabel(latest.kind, t)} · {localTime(latest.at, i18n.language, EVENT_TIME)}
        </span>
      )}
    </Item>
  );
}

/**
 * Declared below the component that uses it, which works because it is read only during rendering,
 * after the module has run.
 */
const EVENT_TIME: Intl.DateTimeFormatOptions = {
  month: "short",
  day: "numeric",
  hour: "numeric",
  minute: "2-digit",
};
