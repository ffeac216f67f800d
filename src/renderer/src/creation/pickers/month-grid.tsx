/*
 * Draws one month as a labelled group of day buttons under a row of weekday letters. It holds no
 * state: the range, the limits and the day that Tab reaches come from the caller, and clicks and
 * keys go back with their day. Days are texts whose order as strings is their order in time, so
 * plain comparison finds those between the two ends.
 */
import { cx } from "@renderer/kit/class-names";
import { dayText } from "@shared/util/day-text";
import type { KeyboardEvent } from "react";
import { type DateLimits, type DateRange, daysOf, isWithin, weekdayOf } from "./calendar";
import styles from "./date-range.module.css";

/** The week of a month that begins on a Sunday, as every week does here. */
const WEEK = daysOf(2023 * 12).slice(0, 7);

interface MonthGridProps {
  /**
   * Counted as year * 12 plus a month from zero: 2023 * 12 is January 2023.
   */
  month: number;
  /**
   * Either end may be empty; days are shaded only once both are set, and the ends themselves are
   * marked as pressed instead.
   */
  range: DateRange;
  limits: DateLimits;
  locale: string;
  /** The only day that Tab leads to. */
  reachable: string;
  onChoose(day: string): void;
  onKeyDown(event: KeyboardEvent, day: string): void;
}

export function MonthGrid({
  month,
  range: { start, end },
  limits,
  locale,
  reachable,
  onChoose,
  onKeyDown,
}: MonthGridProps) {
  // The first day names the month and sets the column where its days begin; the others flow after
  // it. For a month that begins on a Wednesday, weekdayOf gives 3 and the first button stands in
  // column 4.
  const days = daysOf(month);
  const [first = ""] = days;
  const name = dayText(first, locale, { month: "long", year: "numeric" });
  return (
    // biome-ignore lint/a11y/useSemanticElements: a month is no fieldset
    <div role="group" aria-label={name} className={styles.month}>
      <h4>{name}</h4>
      {WEEK.map((day) => (
        <span key={day} className="small quiet" aria-hidden>
          {dayText(day, locale, { weekday: "narrow" })}
        </span>
      ))}
      {days.map((day) => (
        <button
          key={day}
          type="button"
          data-day={day}
          className={cx(start !== "" && end !== "" && start < day && day < end && styles.between)}
          style={day === first ? { gridColumnStart: weekdayOf(day) + 1 } : undefined}
          disabled={!isWithin(day, limits)}
          tabIndex={day === reachable ? 0 : -1}
          aria-label={dayText(day, locale, { dateStyle: "full" })}
          aria-pressed={day === start || day === end}
          onClick={() => onChoose(day)}
          onKeyDown={(event) => onKeyDown(event, day)}
        >
          {Number(day.slice(8))}
        </button>
      ))}
    </div>
  );
}
