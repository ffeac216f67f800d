// @vitest-environment happy-dom

import { TripPageTemplateEditor } from "@renderer/record-widgets/layouts/page-template-editors";
import { defaultTripPagePresentation } from "@shared/records/page-layouts";
import type { TripPagePresentation } from "@shared/records/page-presentations";
import { renderWithTexts } from "@test/support/render";
import { fireEvent, screen } from "@testing-library/react";
import { useState } from "react";
import { expect, test, vi } from "vitest";

/** The editor with an owner that keeps what it reports. */
function openEditor(initial?: TripPagePresentation) {
  const reported = vi.fn();
  function Owner() {
    // The editor shows the value it is given, so a second change builds on the first only if that
    // comes back through this state. It may start undefined, which is the case without a layout.
    const [value, setValue] = useState(initial);
    const onChange = (next: TripPagePresentation) => {
      reported(next);
      setValue(next);
    };
    return <TripPageTemplateEditor value={value} onChange={onChange} />;
  }
  renderWithTexts(<Owner />);
  // There is no layout to return before the first report, so a test has to change something before
  // it reads `last` or `kinds`.
  const last = (): TripPagePresentation => reported.mock.lastCall?.[0];
  return { last, kinds: () => last().widgets.map(({ kind }) => kind) };
}

const button = (name: string) => screen.getByRole<HTMLButtonElement>("button", { name });
const toggle = (name: string) => fireEvent.click(screen.getByRole("checkbox", { name }));
const choose = (name: string, value: string) =>
  fireEvent.change(screen.getByRole("combobox", { name }), { target: { value } });

test("without a layout the built-in one is edited, and each change tells all of it", () => {
  const { last, kinds } = openEditor();
  const builtIn = defaultTripPagePresentation();
  choose("Cover style", "plain");
  // Changing the cover alone reports the built-in widgets along with it, so the owner can store
  // the value without merging.
  expect(last()).toEqual({ ...builtIn, cover: "plain" });

  // Taking the route out and putting it back forgets both its place and its width: it was "aside"
  // and returns as the last widget with "full".
  choose("Width for The route", "aside");
  toggle("The route");
  toggle("The route");
  expect(last().widgets.at(-1)).toEqual({ kind: "route", span: "full" });
  expect(button("Move The route later").disabled).toBe(true);
  expect(button("Move Trip cover earlier").disabled).toBe(true);

  fireEvent.click(button("Move The route earlier"));
  // One step earlier means changing places with the neighbour: commercial was before the route and
  // now follows it.
  expect(kinds().slice(-2)).toEqual(["route", "commercial"]);
  expect(document.activeElement).toBe(button("Move The route earlier"));
  fireEvent.click(button("Move The route later"));
  // The route is last again, which disables the button just pressed. A disabled button can't keep
  // the focus, so it goes to the opposite one and keyboard users don't lose their place.
  expect(document.activeElement).toBe(button("Move The route earlier"));

  fireEvent.click(button("Reset widget layout"));
  // The reset also takes back the plain cover from the beginning, not just the order of the
  // widgets.
  expect(last()).toEqual(builtIn);
});

test("every widget can go, and what isn't chosen stands in its fixed order", () => {
  const { kinds } = openEditor({
    format: "trip-page/1",
    cover: "plain",
    widgets: [{ kind: "bookings", span: "main" }],
  });
  // A lone widget is first and last at once, so it can move in neither direction.
  expect([button("Move Booking progress earlier"), button("Move Booking progress later")]).toMatchObject([
    { disabled: true },
    { disabled: true },
  ]);
  toggle("Booking progress");
  // An empty layout is a valid choice and is reported as such. It must not be mistaken for a
  // missing layout, which would bring back the built-in widgets.
  expect(kinds()).toEqual([]);
  const names = screen.getAllByRole("listitem").map(({ textContent }) => textContent);
  // Booking progress was the one widget in use and is now fourth, so the place it had while chosen
  // doesn't matter.
  expect(names.slice(0, 4)).toEqual(["Trip cover", "The route", "Moments along the way", "Booking progress"]);
});
