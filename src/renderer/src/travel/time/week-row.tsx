import { LinkButton } from "@renderer/kit/button";
import { isImeComposing } from "@renderer/kit/ime-composing";
import type { FlatRow } from "@shared/records/travel-operations";
import { tripTitle } from "@shared/travel/travel-values";
import { type KeyboardEvent, memo } from "react";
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

const ROW_KEYS = new Map([
  ["ArrowUp", -1],
  ["ArrowDown", 1],
  ["Enter", 1],
]);

/** Goes to the same day of another row, where the field itself would count up or down. */
function changeRow(event: KeyboardEvent<HTMLInputElement>) {
  const step = ROW_KEYS.get(event.key);
  if (!step || isImeComposing(event)) return;
  event.preventDefault();
  const field = event.currentTarget;
  const column = (field.closest("td")?.cellIndex ?? 0) + 1;
  const fields = [
    ...(field.closest("table")?.querySelectorAll<HTMLInputElement>(`td:nth-child(${column}) input:enabled`) ??
      []),
  ];
  // In the last row it stays, and what is typed next takes the place of its hours instead of lengthening them.
  const next = fields[fields.indexOf(field) + step] ?? field;
  next.focus();
  next.select();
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
        data-unit="hours"
        min={0}
        max={24}
        step={0.01}
        aria-label={t("travelTime.hoursFor", { activity, date })}
        disabled={locked}
        value={locked || typed === undefined ? shownHours(hours) : typed}
        onChange={({ target }) => onHours(cell, target.value)}
        onKeyDown={changeRow}
      />
      {locked && <LinkButton onClick={() => onDay(date)}>{t("travelTime.openDay")}</LinkButton>}
    </td>
  );
});
