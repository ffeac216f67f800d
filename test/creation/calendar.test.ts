/*
 * Checks the date arithmetic behind the calendar and the placing of its panels, with no page
 * drawn. Days go in and come out as ISO strings, and an empty string stands for no day. Placement
 * takes plain numbers for the field and the window, so its results follow from sums alone.
 */
import { isApplicable, movedDay, reachableDay, seedDay } from "@renderer/creation/pickers/calendar";
import { placeDates, placeList } from "@renderer/creation/pickers/placement";
import { expect, test } from "vitest";

// A day the new month lacks becomes that month's last: March 31 leads to February 29 in 2024 and
// to February 28 in 2023.
test.each([
  ["PageUp", "2024-03-31", "2024-02-29"],
  ["PageUp", "2023-03-31", "2023-02-28"],
  ["PageUp", "2024-01-15", "2023-12-15"],
  ["PageDown", "2024-01-31", "2024-02-29"],
  ["ArrowRight", "2024-12-31", "2025-01-01"],
  // The nights on which clocks change in Europe and in America.
  ["ArrowRight", "2027-03-28", "2027-03-29"],
  ["ArrowLeft", "2027-11-08", "2027-11-07"],
  ["ArrowDown", "2027-10-28", "2027-11-04"],
])("%s leads from %s to %s", (key, from, to) => {
  expect(movedDay(key, from, {})).toBe(to);
});

test("a calendar opens on the first day it knows, and its keys stay between the limits", () => {
  const limits = { min: "2024-06-10", max: "2024-08-31" };
  expect(seedDay({ start: "", end: "" }, limits)).toBe("2024-06-10");
  expect(seedDay({ start: "", end: "2024-08-20" }, {})).toBe("2024-08-20");
  // February 30 is no day, so the end counts instead, and January 1 is pulled back to the maximum.
  expect(seedDay({ start: "2024-02-30", end: "2025-01-01" }, limits)).toBe("2024-08-31");
  expect(movedDay("ArrowUp", "2024-06-12", limits)).toBe("2024-06-10");
  expect(movedDay("Enter", "2024-06-12", limits)).toBeUndefined();
  // Months are numbered as year times 12 plus a month counted from 0, so June 2024 is 24293.
  const june = 2024 * 12 + 5;
  expect(reachableDay("2024-08-20", [june, june + 1], limits)).toBe("2024-06-10");
  expect(reachableDay("2024-07-20", [june, june + 1], limits)).toBe("2024-07-20");
});

test.each([
  [{ start: "2024-06-10", end: "2024-06-10" }, {}, true],
  [{ start: "2024-06-10", end: "2024-06-09" }, {}, false],
  [{ start: "", end: "" }, {}, true],
  [{ start: "", end: "2024-06-10" }, { requiredStart: true }, false],
  [{ start: "2024-02-30", end: "" }, {}, false],
  [{ start: "2024-06-10", end: "" }, { min: "2024-06-11" }, false],
  [{ start: "2024-06-10", end: "2024-06-12" }, { max: "2024-06-11" }, false],
])("the dates %j with the limits %j can be applied: %s", (range, limits, expected) => {
  expect(isApplicable(range, limits)).toBe(expected);
});

test("a panel stands where there is room, and never beyond the window", () => {
  const view = { width: 1000, height: 800 };
  // Fields are 36 high: one at 100 ends at 136, and its list starts 6 lower, at 142.
  const field = (top: number, left = 100) => ({ top, bottom: top + 36, left, width: 300 });
  expect(placeList(field(100), view)).toEqual({
    top: 142,
    bottom: "auto",
    left: 100,
    width: 300,
    maxHeight: 340,
  });
  expect(placeList(field(600, 900), view)).toMatchObject({
    top: "auto",
    bottom: 206,
    left: 688,
    maxHeight: 340,
  });
  expect(placeDates(field(600), view)).toMatchObject({
    top: "auto",
    bottom: 206,
    width: 640,
    maxHeight: 588,
  });
  // With 340 above the field and 324 below, neither side holds 590, so the panel starts at 12 and
  // covers the field.
  expect(placeDates(field(340, 900), { width: 700, height: 700 })).toMatchObject({
    top: 12,
    left: 48,
    maxHeight: 590,
  });
});
