// @vitest-environment happy-dom
import { Bookings } from "@renderer/pages/blocks/bookings";
import { StatusWidget } from "@renderer/pages/blocks/status-widget";
import type { ContentWidget } from "@shared/content/types";
import { contentSnapshot } from "@test/support/content";
import { renderWithTexts } from "@test/support/render";
import { act, fireEvent, screen, waitFor } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { contentBridge, showContent } from "./show-content";

test("a typed day is saved when it is complete, a picked one at once", async () => {
  const { run, store, bridge } = contentBridge("travel");
  const booking = { name: "Casa do Canal", date: "2027-06-12", status: "planned" } as const;
  // Creates the booking straight in the store, so `bridge.command` has no calls yet when the
  // typing starts.
  run({ type: "save-booking", id: null, expectedRevision: 0, ...booking });
  await showContent((content) => <Bookings {...content} />);
  const saved = () => store.snapshot().bookings[0];
  const day = screen.getByLabelText<HTMLInputElement>("Date: Casa do Canal");
  const set = (value: string) => fireEvent.change(day, { target: { value } });

  // Typing 2028 digit by digit makes the field report a full date after each key, with the years
  // 2, 20, 202 and 2028. Saving on every change would store the first three.
  for (const [key, value] of [
    ["2", "0002-06-12"],
    ["0", "0020-06-12"],
    ["2", "0202-06-12"],
    ["8", "2028-06-12"],
  ]) {
    // The key press before a change is what marks it as typed. The later change to 2028-07-01 has
    // none and is saved without leaving the field.
    fireEvent.keyDown(day, { key });
    set(value!);
  }
  expect(bridge.command).not.toHaveBeenCalled();
  fireEvent.blur(day);
  // Revision 2 shows that the four changes led to a single save on top of the creation.
  await waitFor(() => expect(saved()).toMatchObject({ date: "2028-06-12", revision: 2 }));
  // The field is locked while a save is under way, so the next change has to wait for it.
  await waitFor(() => expect(day.disabled).toBe(false));
  set("2028-07-01");
  await waitFor(() => expect(saved()).toMatchObject({ ...booking, date: "2028-07-01", revision: 3 }));
});

test("the feed tells that its data has become old, without any news from the host", () => {
  // Comes before rendering, so that the widget's clock and timers are the simulated ones.
  vi.useFakeTimers({ now: 1_000_000 });
  const now = Date.now();
  const widget: ContentWidget = {
    enabled: false,
    scenario: "normal",
    checkedAt: now,
    observedAt: now,
    nextAt: null,
    sequence: 1,
    error: false,
  };
  const command = vi.fn(async () => true);
  const feed = (fields: Partial<ContentWidget>) => (
    <StatusWidget
      snapshot={contentSnapshot({ widget: { ...widget, ...fields } })}
      busy={false}
      command={command}
    />
  );
  const { unmount } = renderWithTexts(feed({}));
  const state = () => screen.getByRole("status").textContent;
  expect(state()).toBe("Up to date");
  // The props stay the same throughout, so the widget must watch the time itself. At 60 seconds
  // the data still counts as fresh; at 65 it is stale.
  act(() => vi.advanceTimersByTime(60_000));
  expect(state()).toBe("Up to date");
  act(() => vi.advanceTimersByTime(5_000));
  expect(state()).toBe("Data is stale");
  fireEvent.change(screen.getByLabelText("Simulation scenario"), { target: { value: "failure" } });
  // The command carries the current `enabled` value along with the new scenario, so choosing a
  // scenario does not switch the feed on.
  expect(command).toHaveBeenCalledWith({ type: "widget", enabled: false, scenario: "failure" });
  // Two widgets on the page would give two status elements, and `getByRole` accepts just one.
  unmount();

  renderWithTexts(feed({ error: true, observedAt: null }));
  expect(state()).toBe("Refresh failed · last result retained");
  vi.useRealTimers();
});
