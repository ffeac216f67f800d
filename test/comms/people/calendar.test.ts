/*
 * Checks the arithmetic behind the activity calendar without drawing it: how dark a day is, how
 * days fall into weeks and months, and where the arrow keys lead.
 */
import { calendarLayout, dayAfterKey, level } from "@renderer/comms/people/calendar";
import { expect, test } from "vitest";

/** Consecutive days from the given one on. */
const daysFrom = (start: string, length: number) =>
  Array.from({ length }, (_, index) => ({
    date: new Date(Date.parse(start) + index * 86_400_000).toISOString().slice(0, 10),
    count: 0,
  }));

test.each([
  [100, [-1, 0, 1, 2, 3, 5, 10, 20, 50, 100], [0, 0, 1, 1, 2, 2, 3, 3, 4, 4]],
  [10, [1, 2, 3, 5, 10], [2, 2, 3, 3, 4]],
  [1, [0, 1], [0, 4]],
])("the shades beside a busiest day of %i", (max, counts, levels) => {
  // The shade depends on the busiest day: a count of 3 gets level 2 beside 100, but 3 beside 10.
  expect(counts.map((count) => level(count, max))).toEqual(levels);
});

test.each([
  ["a Sunday", "2026-11-01", 30, 0, 5, ["2026-11-01:5"]],
  ["a Saturday", "2026-10-31", 3, 6, 2, ["2026-10-31:1", "2026-11-01:1"]],
  ["a Wednesday", "2026-09-30", 90, 3, 14, ["2026-09-30:0", "2026-10-01:5", "2026-11-01:4", "2026-12-01:5"]],
])("weeks and months of days that begin on %s", (_name, start, length, leading, weeks, months) => {
  const layout = calendarLayout(daysFrom(start, length));
  // From Wednesday, 3 blank days and 90 real ones fill 14 weeks. September gets no column, as
  // October starts in the same week: 0 + 5 + 4 + 5 = 14. The busiest day counts as 1 even when all
  // are empty.
  expect(layout).toMatchObject({ leading, weeks, max: 1 });
  expect(layout.months.map(({ date, columns }) => `${date}:${columns}`)).toEqual(months);
});

test("arrow keys go by days and weeks, and stop at both ends", () => {
  const keys = ["ArrowUp", "ArrowDown", "ArrowLeft", "ArrowRight", "Enter"];
  const from = (index: number) => keys.map((key) => dayAfterKey(key, index, 20));
  // Each column is a week, so left and right move by 7 and up and down by 1. Other keys give -1.
  expect(from(10)).toEqual([9, 11, 3, 17, -1]);
  expect(from(0)).toEqual([0, 1, 0, 7, -1]);
  expect(from(19)).toEqual([18, 19, 12, 19, -1]);
});
