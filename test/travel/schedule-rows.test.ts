/*
 * Checks how a schedule that is being edited takes in rows saved meanwhile. withNewerRows gets the
 * rows as opened, the rows as edited and the newer ones, so that it can tell what was typed from
 * what was merely there.
 */
import { newRow, savedRows, withNewerRows } from "@renderer/travel/money/dialogs/schedule-rows";
import { expect, test } from "vitest";

const saved = (...rows: [name: string, amount: string][]) =>
  savedRows(rows.map(([name, amount]) => ({ name, amount, due_date: "2027-01-10" })));

const opened = saved(["Deposit", "30"], ["Second", "30"], ["Balance", "40"]);
const typed = opened.with(1, { ...opened[1]!, due_date: "2027-02-01" });
const added = { ...newRow(), name: "Tip", amount: "5" };

test.each([
  [
    "an installment that somebody else took out goes, and the others are still known",
    saved(["Second", "60"], ["Balance", "40"]),
    ["Second 60 2027-02-01", "Balance 40 2027-01-10", "Tip 5 "],
  ],
  [
    "what has another name now is known by its place",
    saved(["First", "20"], ["Next", "40"], ["Balance", "40"]),
    ["First 20 2027-01-10", "Next 40 2027-02-01", "Balance 40 2027-01-10", "Tip 5 "],
  ],
  [
    "a new one comes in where it was put",
    saved(["Deposit", "30"], ["Extra", "10"], ["Second", "20"], ["Balance", "40"]),
    [
      "Deposit 30 2027-01-10",
      "Extra 10 2027-01-10",
      "Second 20 2027-02-01",
      "Balance 40 2027-01-10",
      "Tip 5 ",
    ],
  ],
])("%s", (_name, newer, merged) => {
  // In the first case Second ends with the newer amount, 60, and the typed date, 2027-02-01, as
  // only its date differs from the opened row.
  const rows = withNewerRows(opened, [...typed, added], newer);
  expect(rows.map(({ name, amount, due_date }) => `${name} ${amount} ${due_date}`)).toEqual(merged);
  // Once more, on what the first change has left.
  expect(withNewerRows(newer, rows, newer)).toEqual(rows.map((row) => ({ ...row, key: expect.any(String) })));
});
