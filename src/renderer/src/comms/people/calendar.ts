export interface CalendarDay {
  /** Such as 2026-12-24. */
  date: string;
  count: number;
}

/** The side of a day's square, and the space between two, in pixels. */
export const CELL = 13;
export const GAP = 3;

const DAYS_OF_WEEK = 7;
/** How much of the accent colour each level takes, in per cent. */
const LEVEL_MIX = [0, 22, 40, 64, 90];
export const LEVELS = LEVEL_MIX.map((_, level) => level);

const STEPS: Record<string, number> = {
  ArrowUp: -1,
  ArrowDown: 1,
  ArrowLeft: -DAYS_OF_WEEK,
  ArrowRight: DAYS_OF_WEEK,
};

/** Noon in UTC, and everything is read from it in UTC: so no time zone moves a day to its neighbour. */
const dayDate = (day: string) => new Date(`${day}T12:00:00Z`);

/** How strong a day is beside the busiest one. Any activity at all shows. */
export function level(count: number, max: number): number {
  if (count <= 0) return 0;
  return Math.min(4, Math.max(1, Math.ceil((4 * Math.log1p(count)) / Math.log1p(max))));
}

export const fill = (level: number) =>
  level === 0
    ? "var(--color-surface-hover)"
    : `color-mix(in srgb, var(--color-accent) ${LEVEL_MIX[level]}%, var(--color-surface))`;

/** The index of the day that an arrow key leads to, or -1 for another key. */
export function dayAfterKey(key: string, index: number, length: number): number {
  const step = STEPS[key];
  return step ? Math.min(length - 1, Math.max(0, index + step)) : -1;
}

/** Where the days stand in columns of weeks that begin on Sunday. */
export function calendarLayout(days: CalendarDay[]) {
  const [first] = days;
  /** How many days of the first week come before them. */
  const leading = first ? dayDate(first.date).getUTCDay() : 0;
  const weeks = Math.ceil((leading + days.length) / DAYS_OF_WEEK);
  const starts = days.flatMap(({ date }, index) =>
    index === 0 || date.endsWith("-01")
      ? [{ date, column: Math.floor((leading + index) / DAYS_OF_WEEK) }]
      : [],
  );
  /** Each with the columns until the next one. */
  const months = starts.map(({ date, column }, index) => ({
    date,
    columns: (starts[index + 1]?.column ?? weeks) - column,
  }));
  return { leading, weeks, months, max: Math.max(1, ...days.map(({ count }) => count)) };
}
