import { LinkButton } from "@renderer/kit/button";
import type { FlatRow } from "@shared/records/travel-operations";
import { tripTitle } from "@shared/travel/travel-values";
import { memo } from "react";
import { useTranslation } from "react-i18next";
import { type HoursEdits, shownHours, type WeekCell, type WeekWork } from "./week-grid";

interface CellActions {
  onHours(cell: WeekCell, hours: string): void;
  onDay(date: string): void;
}

interface WeekRowProps extends CellActions {
  work: WeekWork;
  trip?: FlatRow;
  cells: WeekCell[];
  edits: HoursEdits;
}

export function WeekRow({ work, trip, cells, edits, ...actions }: WeekRowProps) {
  return (
    <tr>
      <th scope="row">
        {(trip && tripTitle(trip)) || work.trip_id}
        <span className="small">{work.activity}</span>
      </th>
      {cells.map((cell) => (
        <HoursCell key={cell.date} cell={cell} typed={edits.get(cell.key)?.hours} {...actions} />
      ))}
    </tr>
  );
}

/** A key typed into one cell draws only that cell again. */
const HoursCell = memo(function HoursCell({
  cell,
  typed,
  onHours,
  onDay,
}: CellActions & { cell: WeekCell; typed?: string }) {
  const { t } = useTranslation();
  const { activity, date, hours, locked } = cell;
  return (
    <td>
      <input
        className="field"
        type="number"
        min={0}
        max={24}
        step={0.01}
        aria-label={t("travelTime.hoursFor", { activity, date })}
        disabled={locked}
        value={locked || typed === undefined ? shownHours(hours) : typed}
        onChange={({ target }) => onHours(cell, target.value)}
      />
      {locked && <LinkButton onClick={() => onDay(date)}>{t("travelTime.openDay")}</LinkButton>}
    </td>
  );
});
