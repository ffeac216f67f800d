/*
 * Draws days as a grid of square buttons, one column for each week from Sunday on, and reports
 * which one the user picks. The selected day belongs to the caller: a click or an arrow key calls
 * onSelectDay, and the highlight moves once the new selectedDay comes back as a prop. Month names
 * and squares work out their layout from the same days, which keeps them aligned. The squares
 * share a single tab stop, and the arrow keys move between them.
 */
import { cx } from "@renderer/kit/class-names";
import { dayText } from "@shared/util/day-text";
import type { KeyboardEvent } from "react";
import { useTranslation } from "react-i18next";
import { type CalendarDay, CELL, calendarLayout, dayAfterKey, fill, GAP, LEVELS, level } from "./calendar";

const SQUARE = { width: CELL, height: CELL };
/**
 * Shared by the weekday names and the squares, so that a name stands beside its row: Sunday is row
 * 1, which puts Monday, Wednesday and Friday in rows 2, 4 and 6.
 */
const WEEKDAY_ROWS = { gap: GAP, gridTemplateRows: `repeat(7, ${CELL}px)` };

interface CommsActivityCalendarProps {
  /** Consecutive days, oldest first. */
  days: CalendarDay[];
  selectedDay?: string;
  onSelectDay(day: string): void;
}

/** A map of squares, one for each day, that are the stronger the more happened. */
export function CommsActivityCalendar({ days, selectedDay, onSelectDay }: CommsActivityCalendarProps) {
  const { t, i18n } = useTranslation();
  if (days.length === 0) return <p className="quiet">{t("commsPerson.noActivityData")}</p>;

  // The squares are compared with this by identity, so it has to be the object out of days and not
  // a copy. A selectedDay outside the days finds nothing, and the calendar then looks as if none
  // were selected.
  const selected = days.find(({ date }) => date === selectedDay);
  const day = selected && dayText(selected.date, i18n.language);
  return (
    <section aria-label={t("commsPerson.calendar")} className="grid w-full min-w-0 gap-2">
      <div className="flex min-w-0 items-end gap-1">
        <Weekdays />
        <div className="scroll min-w-0 overflow-x-auto overflow-y-hidden">
          <Months days={days} />
          <Days days={days} selected={selected} onSelectDay={onSelectDay} />
        </div>
      </div>
      <p className="small quiet" aria-live="polite">
        {selected ? t("commsPerson.dayCount", { day, count: selected.count }) : t("commsPerson.selectDay")}
      </p>
      <div className="lineup small quiet" aria-hidden>
        {t("commsPerson.less")}
        {LEVELS.map((each) => (
          <span key={each} className="rounded-[2px]" style={{ ...SQUARE, background: fill(each) }} />
        ))}
        {t("commsPerson.more")}
      </div>
    </section>
  );
}

function Weekdays() {
  const { t } = useTranslation();
  return (
    <div className="tiny quiet grid pb-1 leading-[13px]" style={WEEKDAY_ROWS} aria-hidden>
      <span className="row-start-2">{t("commsPerson.weekdayMon")}</span>
      <span className="row-start-4">{t("commsPerson.weekdayWed")}</span>
      <span className="row-start-6">{t("commsPerson.weekdayFri")}</span>
    </div>
  );
}

/** Each above its first column. One that has no room there pushes the next one a little aside. */
function Months({ days }: { days: CalendarDay[] }) {
  const { i18n } = useTranslation();
  // A column takes 16 pixels, the square's 13 and a gap of 3, so a month that spans 4 columns gets
  // a basis of 64.
  const { months, weeks } = calendarLayout(days);
  return (
    <div className="tiny quiet flex px-1" style={{ width: weeks * (CELL + GAP) }} aria-hidden>
      {months.map(({ date, columns }) => (
        <span
          key={date}
          className="min-w-max pr-1 last:min-w-0 last:whitespace-nowrap"
          style={{ flexBasis: columns * (CELL + GAP) }}
        >
          {dayText(date, i18n.language, { month: "short" })}
        </span>
      ))}
    </div>
  );
}

interface DaysProps extends Pick<CommsActivityCalendarProps, "days" | "onSelectDay"> {
  selected?: CalendarDay;
}

function Days({ days, selected, onSelectDay }: DaysProps) {
  const { t } = useTranslation();
  // The largest count sets the scale for the others, on a logarithm: with a max of 10, a count of
  // 3 gives 4 × 1.386 / 2.398 = 2.31, rounded up to level 3.
  const { leading, max } = calendarLayout(days);
  // The one square that Tab reaches: the selected day, or the oldest while none is selected.
  const reachable = selected ?? days[0];

  function move(event: KeyboardEvent<HTMLButtonElement>, index: number) {
    // With 30 days, ArrowRight leads from index 10 to 17, and from 27 only to the last, 29. Other
    // keys give -1, which finds no day, so Tab and Enter keep their usual effect.
    const target = dayAfterKey(event.key, index, days.length);
    const day = days[target];
    if (!day) return;
    // Else the arrow key would scroll as well.
    event.preventDefault();
    onSelectDay(day.date);
    // Counts on the fieldset having the day buttons as its only children, in the order of days. A
    // legend or a wrapper among them would move the focus to a wrong square.
    const square = event.currentTarget.parentElement?.children[target];
    if (square instanceof HTMLElement) square.focus();
  }
  return (
    <fieldset
      aria-label={t("commsPerson.calendarDays")}
      className="grid w-max grid-flow-col p-1"
      style={WEEKDAY_ROWS}
    >
      {days.map((day, index) => {
        const { date, count } = day;
        const label = t("commsPerson.dayCount", { day: date, count });
        return (
          <button
            key={date}
            type="button"
            aria-label={label}
            data-tooltip={label}
            aria-pressed={day === selected}
            tabIndex={day === reachable ? 0 : -1}
            className={cx(
              "cursor-pointer rounded-[2px]",
              day === selected && "outline-2 outline-primary outline-offset-1",
            )}
            style={{
              ...SQUARE,
              background: fill(level(count, max)),
              // The others follow it, column by column.
              gridRowStart: index === 0 ? leading + 1 : undefined,
            }}
            onClick={() => onSelectDay(date)}
            onKeyDown={(event) => move(event, index)}
          />
        );
      })}
    </fieldset>
  );
}
