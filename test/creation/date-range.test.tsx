// @vitest-environment happy-dom

import { DateRangeField, type DateRangeFieldProps } from "@renderer/creation/pickers/date-range-field";
import { renderWithTexts } from "@test/support/render";
import { act, fireEvent, screen } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";

const COPY = {
  start: "Arrival",
  end: "Departure",
  apply: "Apply",
  cancel: "Cancel",
  clearStart: "Clear arrival",
  clearEnd: "Clear departure",
  previous: "Previous month",
  next: "Next month",
  invalid: "These days are out of order.",
  unset: "open",
};

const button = (name: string | RegExp) => screen.getByRole<HTMLButtonElement>("button", { name });
const press = (name: string | RegExp) => act(async () => fireEvent.click(button(name)));
/**
 * Labels of days begin with the weekday, as in "Wednesday, June 12, 2024", so the pattern is tied
 * to the end and a test need not know the weekday.
 */
const day = (name: string) => button(new RegExp(`, ${name}$`));
const months = () => screen.getAllByRole("group").map((month) => month.getAttribute("aria-label"));
const pressedDays = () =>
  screen.getAllByRole("button", { pressed: true }).map((each) => each.getAttribute("aria-label"));
const isOpen = () => screen.queryByRole("dialog", { name: "Stay" }) !== null;
/**
 * The key goes to whatever has the focus, so several presses in a row each start from the day the
 * last one reached.
 */
const pressKey = (key: string) =>
  act(async () => fireEvent.keyDown(document.activeElement ?? document.body, { key }));

/**
 * Draws the field and opens its panel, since the field starts closed. The props come last and so
 * win over the defaults, which are a stay from June 12 without an end. A test that passes its own
 * onChange would get back a mock that is never called.
 */
async function open(props: Partial<DateRangeFieldProps> = {}) {
  const onChange = vi.fn();
  const value = { start: "2024-06-12", end: "" };
  const field = <DateRangeField label="Stay" locale="en" {...{ copy: COPY, value, onChange }} {...props} />;
  await act(async () => renderWithTexts(field));
  await press(/^Stay/);
  return onChange;
}

beforeEach(() =>
  vi.stubGlobal("matchMedia", () => ({ matches: false, addEventListener() {}, removeEventListener() {} })),
);

test("the first chosen day is the end of a stay that has a start, and nothing changes before Apply", async () => {
  const onChange = await open();
  expect(months()).toEqual(["June 2024", "July 2024"]);
  // June 12 is already the start, so June 10 becomes the end and the range runs backwards.
  await press(/June 10, 2024/);
  expect(screen.getByRole("alert").textContent).toBe(COPY.invalid);
  expect(button("Apply").disabled).toBe(true);
  await press("Cancel");
  expect(onChange).not.toHaveBeenCalled();
  expect(document.activeElement).toBe(button(/^Stay/));
  await press(/^Stay/);
  // The cancelled June 10 is gone: a reopened panel starts from the value of the field, not from
  // the last draft.
  expect(pressedDays()).toEqual(["Wednesday, June 12, 2024"]);
  await press(/June 12, 2024/);
  await press("Apply");
  expect(onChange.mock.calls).toEqual([[{ start: "2024-06-12", end: "2024-06-12" }]]);
  expect(isOpen()).toBe(false);
});

test("keys lead through the days, the months follow, and Escape drops the draft", async () => {
  const onChange = await open({ value: { start: "", end: "2024-07-31" }, max: "2024-09-20" });
  expect(months()).toEqual(["July 2024", "August 2024"]);
  act(() => day("July 31, 2024").focus());
  // July 31 leads to August 31. That day was already in the second month shown, yet the months
  // move on so that August comes first.
  await pressKey("PageDown");
  expect(months()).toEqual(["August 2024", "September 2024"]);
  // From August 31 the steps lead to September 7, then 14, and the third would reach 21 but is
  // held at the maximum.
  for (const key of ["ArrowDown", "ArrowDown", "ArrowDown"]) await pressKey(key);
  // The last day that can be chosen.
  expect(document.activeElement).toBe(day("September 20, 2024"));
  expect(day("September 21, 2024").disabled).toBe(true);
  // The stay has no start, so this click fills the arrival, even though the day lies after the
  // departure of July 31.
  await press(/September 20, 2024/);
  expect(screen.getByLabelText<HTMLInputElement>("Arrival").value).toBe("2024-09-20");
  await pressKey("Escape");
  expect(isOpen()).toBe(false);
  expect(onChange).not.toHaveBeenCalled();
});

test("the calendar follows a typed date, once its year is whole", async () => {
  await open();
  // A date input reports year 0002 once the first digit of 2027 is typed. Following that would
  // throw the calendar back two thousand years in the middle of typing.
  for (const [typed, shown] of [
    ["0002-09-05", ["June 2024", "July 2024"]],
    ["2027-09-05", ["September 2027", "October 2027"]],
  ] as const) {
    await act(async () => fireEvent.change(screen.getByLabelText("Departure"), { target: { value: typed } }));
    expect(months()).toEqual(shown);
  }
});

test("after a typed day the next click fills the end, unless the start is missing", async () => {
  const type = (end: string, value: string) =>
    act(async () => fireEvent.change(screen.getByLabelText(end), { target: { value } }));
  const days = () =>
    ["Arrival", "Departure"].map((end) => screen.getByLabelText<HTMLInputElement>(end).value);
  await open({ value: { start: "", end: "" } });
  await type("Departure", "2024-06-20");
  // A departure is set but no arrival, so the click fills the arrival. From here on both are set,
  // and each click after a typed day replaces the departure, whichever of the two was typed.
  await press(/June 12, 2024/);
  expect(days()).toEqual(["2024-06-12", "2024-06-20"]);
  await type("Departure", "2024-06-21");
  await press(/June 22, 2024/);
  expect(days()).toEqual(["2024-06-12", "2024-06-22"]);
  await type("Arrival", "2024-06-13");
  await press(/June 23, 2024/);
  expect(days()).toEqual(["2024-06-13", "2024-06-23"]);
});

test("a press outside closes the panel, and a day that is none is not shown", async () => {
  await open({ value: { start: "2024-02-30", end: "2024-03-01" }, requiredStart: true });
  // February 30 is no day, so the arrival reads as unset, while the valid departure is still
  // shown.
  expect(button(/^Stay/).textContent).toBe("Arrival: open → Departure: Mar 1, 2024");
  expect(screen.queryByRole("button", { name: "Clear arrival" })).toBeNull();
  await act(async () => fireEvent.pointerDown(screen.getByLabelText("Arrival")));
  expect(isOpen()).toBe(true);
  // The panel listens for the pointer going down, so no click has to follow. The same event on a
  // field within the panel left it open just before.
  await act(async () => fireEvent.pointerDown(document.body));
  expect(isOpen()).toBe(false);
});
