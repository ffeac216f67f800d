// @vitest-environment happy-dom
import { Timesheet } from "@renderer/travel/time/timesheet";
import type { TimesheetProps } from "@renderer/travel/time/timesheet-props";
import { renderWithTexts } from "@test/support/render";
import { act, cleanup, fireEvent, screen } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";

afterEach(() => {
  cleanup();
  // Runs after cleanup, so whatever the unmounting component clears is still cleared on the faked
  // clock that it was set on.
  vi.useRealTimers();
});

test("a timesheet left open goes on to today, but not away from a week whose hours aren't saved", () => {
  vi.useFakeTimers({ now: new Date(2027, 0, 1, 17) });
  vi.stubGlobal("oruDesktop", { ui: { keepText: async () => true } });
  const work = { trip_id: "peru", activity: "planning" };
  const entry = { id: "e", actor: "ada", status: "logged", date: "2027-01-01", ...work };
  const records = { time_entry: [entry], trip: [{ id: "peru", title: "Peru" }] };
  const money = {
    summaries: [],
    obligations: [],
    invoices: [],
    receipts: [],
    reversed_ids: [],
    exceptions: [],
  };
  const state = { revision: "1", data: { operations: { actor: "ada", records, money, pack: null } } };
  const sheet = { workspaceId: "w", model: { entities: [] }, reference: null, state, refresh() {} };
  renderWithTexts(<Timesheet {...(sheet as unknown as TimesheetProps)} />);
  const day = () => screen.getByLabelText<HTMLInputElement>("Date").value;
  // Takes the faked clock on as well, from 17:00 to 17:00 of the next day; act lets React render
  // the change before anything is read.
  const nextDay = () => act(() => vi.advanceTimersByTime(24 * 60 * 60 * 1000));

  nextDay();
  expect(day()).toBe("2027-01-02");
  // 2 January 2027 is a Saturday, so its week runs from 28 December to 3 January and has a cell
  // for Friday the 1st.
  fireEvent.click(screen.getByRole("button", { name: "Week" }));
  const friday = () => screen.getByLabelText<HTMLInputElement>("Hours for planning on 2027-01-01");
  fireEvent.change(friday(), { target: { value: "7.5" } });
  nextDay();
  // Now it is Monday the 4th, in the next week. The Friday cell can be found only because the old
  // week stayed.
  nextDay();
  expect(friday().value).toBe("7.5");
  fireEvent.click(screen.getByRole("button", { name: "Day" }));
  expect(day()).toBe("2027-01-04");

  // So does a day or a week that was today's when the user came back to it, but no other.
  const show = (date: string) => fireEvent.change(screen.getByLabelText("Date"), { target: { value: date } });
  show("2027-01-01");
  show("2027-01-04");
  nextDay();
  expect(day()).toBe("2027-01-05");
  // Today is the 5th by now, so the 4th is picked as a past day and has to stay.
  show("2027-01-04");
  nextDay();
  expect(day()).toBe("2027-01-04");
  fireEvent.click(screen.getByRole("button", { name: "Week" }));
  // The counter is the day that each step starts from, so six steps lead from the 6th to the 12th,
  // past the end of the week on the 10th.
  for (let days = 6; days < 12; days += 1) nextDay();
  expect(day()).toBe("2027-01-12");
  fireEvent.click(screen.getByRole("button", { name: "Day" }));
  expect(day()).toBe("2027-01-12");
});
