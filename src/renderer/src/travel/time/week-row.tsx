import { LinkButton } from "@renderer/kit/button";
import type { FlatRow } from "@shared/records/travel-operations";
import type { TimeEntry } from "@shared/travel/time-billing";
import { tripTitle } from "@shared/travel/travel-values";
import { memo } from "react";
import { useTranslation } from "react-i18next";
import { cellKey, type HoursEdits, hoursText, isLocked, type WeekWork } from "./week-grid";

interface WeekRowProps {
  work: WeekWork;
  trip?: FlatRow;
  days: string[];
  cells: Map<string, TimeEntry[]>;
  edits: HoursEdits;
  onHours(work: WeekWork, date: string, hours: string): void;
  onDay(date: string): void;
}

export function WeekRow({ work, trip, days, cells, edits, onHours, onDay }: WeekRowProps) {
  return (
    <tr>
      <th scope="row">
        {(trip && tripTitle(trip)) || work.trip_id}
        <span className="small">{work.activity}</span>
      </th>
      {days.map((date) => {
        const key = cellKey(work, date);
        const entries = cells.get(key);
        const locked = isLocked(entries);
        const typed = locked ? undefined : edits.get(key)?.hours;
        return (
          <HoursCell
            key={date}
            work={work}
            date={date}
            hours={typed ?? hoursText(entries)}
            locked={locked}
            onHours={onHours}
            onDay={onDay}
          />
        );
      })}
    </tr>
  );
}

interface HoursCellProps extends Pick<WeekRowProps, "work" | "onHours" | "onDay"> {
  date: string;
  hours: string;
  locked: boolean;
}

/** A key typed into one cell draws only that cell again. */
const HoursCell = memo(function HoursCell({ work, date, hours, locked, onHours, onDay }: HoursCellProps) {
  const { t } = useTranslation();
  return (
    <td>
      <input
        className="field"
        type="number"
        min={0}
        max={24}
        step={0.01}
        aria-label={t("travelTime.hoursFor", { activity: work.activity, date })}
        disabled={locked}
        value={hours}
        onChange={({ target }) => onHours(work, date, target.value)}
      />
      {locked && <LinkButton onClick={() => onDay(date)}>{t("travelTime.openDay")}</LinkButton>}
    </td>
  );
});
