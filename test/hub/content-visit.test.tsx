// @vitest-environment happy-dom

import { useContentVisit } from "@renderer/hub/use-content-visit";
import { keepDoubleClicksTogether } from "@renderer/kit/second-click";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import type { RecordLocation } from "@renderer/navigation/navigation-target";
import { bookingTrip } from "@renderer/records/booking-trip";
import { travelModel } from "@test/support/records/record-model";
import { recordReference } from "@test/support/records/records";
import { act, cleanup, render } from "@testing-library/react";
import { useState } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";

/**
 * This is the function and not its result, so each call reads the store as it is at that moment.
 */
const navigation = useContentNavigation.getState;

function Hub({ ready }: { ready: boolean }) {
  // The element is kept in state, not in a ref, because setting it renders again and hands the
  // hook the box, which is null on the first render.
  const [box, setBox] = useState<HTMLElement | null>(null);
  useContentVisit(
    box,
    useContentNavigation((state) => state.target),
  );
  return (
    <div ref={setBox} data-testid="box">
      <section data-navigation-ready={ready}>
        {["o1", "o2"].map((order) => (
          <details key={order} data-order-id={order} data-disclosure-key={`order:${order}`}>
            <button type="button" data-booking-id="b1" />
          </details>
        ))}
      </section>
    </div>
  );
}

function openRecord(location?: RecordLocation, ready = true) {
  // The target is set before rendering, so the hook finds it when it mounts.
  navigation().record("w", "W", recordReference("trip", "1"), "bookings", location);
  const view = render(<Hub ready={ready} />);
  return {
    box: view.getByTestId("box"),
    orders: view.container.querySelectorAll("details"),
    // The async form of act also waits for work that the attribute change sets off after the
    // render.
    setReady: () => act(async () => view.rerender(<Hub ready />)),
  };
}

let centred: Element[];

beforeEach(() => {
  centred = [];
  // Records which elements were asked to scroll into view, in order. It is a plain function
  // because the element arrives as this.
  vi.spyOn(Element.prototype, "scrollIntoView").mockImplementation(function (this: Element) {
    centred.push(this);
  });
  // The navigation store outlives a test, so places and visits left by the one before have to go.
  navigation().clear();
});
afterEach(cleanup);

test("going back restores scroll and disclosures once everything is there, and remembers nothing before", async () => {
  const { box, orders } = openRecord();
  orders[1]!.open = true;
  box.scrollTop = 300;
  box.dispatchEvent(new Event("scroll"));
  const first = navigation().target!;
  // The box stays mounted while the target changes. The scroll to 5 that follows belongs to
  // "files" and must leave the record's 300 alone.
  act(() => navigation().section("w", "W", "files"));
  box.scrollTop = 5;
  box.dispatchEvent(new Event("scroll"));
  expect(navigation().visits[first.nonce]).toMatchObject({ scrollTop: 300 });
  cleanup();
  navigation().back();

  const again = render(<Hub ready={false} />);
  const newBox = again.getByTestId("box");
  // A box that is still loading sits at 0 and may report it. Storing that would lose the 300
  // before it could be restored.
  newBox.dispatchEvent(new Event("scroll"));
  expect(navigation().visits[first.nonce]).toMatchObject({ scrollTop: 300 });
  expect(newBox.scrollTop).toBe(0);
  await act(async () => again.rerender(<Hub ready />));
  expect(newBox.scrollTop).toBe(300);
  // These are new elements, so the open second order comes from the remembered visit, not from the
  // DOM.
  expect(Array.from(again.container.querySelectorAll("details"), ({ open }) => open)).toEqual([false, true]);
});

test("a first visit shows the booking of the named order, or the order itself", async () => {
  // Booking "b1" occurs in both orders; "o2" picks the second, which must also be opened for the
  // booking to be seen.
  const { orders, setReady } = openRecord({ bookingId: "b1", orderId: "o2" }, false);
  expect(centred).toEqual([]);
  await setReady();
  const booking = orders[1]!.querySelector("button")!;
  expect(centred).toEqual([booking]);
  expect(document.activeElement).toBe(booking);
  expect(Array.from(orders, ({ open }) => open)).toEqual([false, true]);

  cleanup();
  const next = openRecord({ orderId: "o1" });
  // Without a booking the order itself is brought into view and opened.
  expect(centred.at(-1)).toBe(next.orders[0]);
  expect(next.orders[0]!.open).toBe(true);
});

test("whoever scrolls while a new place still loads stays where they are, and comes back there", async () => {
  const { box, setReady } = openRecord(undefined, false);
  box.scrollTop = 300;
  // On a first visit there is no older position to protect, so a scroll during loading counts as
  // the user's own: it is kept on screen and remembered.
  box.dispatchEvent(new Event("scroll"));
  await setReady();
  expect(box.scrollTop).toBe(300);
  expect(navigation().visits[navigation().target!.nonce]).toMatchObject({ scrollTop: 300 });
});

test("whoever is at work in a place that they came back to, before all of it is there, stays where they are", async () => {
  const stop = keepDoubleClicksTogether();
  const link = document.body.appendChild(document.createElement("a"));
  // A wheel turn or a first press means the user has begun to work, so 40 stays. A press with
  // detail 2 is the tail of a double click and doesn't stop the return to 300.
  for (const [event, expected] of [
    [new WheelEvent("wheel"), 40],
    [new MouseEvent("mousedown", { detail: 1 }), 40],
    [new MouseEvent("mousedown", { detail: 2 }), 300],
  ] as const) {
    const { box: left } = openRecord({ orderId: "o1" });
    left.scrollTop = 300;
    left.dispatchEvent(new Event("scroll"));
    // Unmounting without navigating leaves the target as it was, so the next render counts as
    // coming back to a place with a stored visit.
    cleanup();

    const { getByTestId, rerender } = render(<Hub ready={false} />);
    const box = getByTestId("box");
    // The rest of the double click that led there is no work.
    if (event.detail === 2) link.dispatchEvent(new MouseEvent("mousedown", { detail: 1 }));
    // The event comes before the content is ready, since that is the time in which user activity
    // can call off the restoring.
    box.dispatchEvent(event);
    box.scrollTop = 40;
    await act(async () => rerender(<Hub ready />));
    expect(box.scrollTop).toBe(expected);
    // What is remembered has to agree with what is shown, or the next return would jump elsewhere.
    expect(navigation().visits[navigation().target!.nonce]).toMatchObject({ scrollTop: expected });
    cleanup();
  }
  stop();
});

test("a booking leads to its trip only over the declared relation", () => {
  const trip = { reference: recordReference("trip", "1"), title: "Azores" };
  const booking = { reference: recordReference("trip_item", "2"), references: { trip_id: trip } };
  // Identity is compared: the trip already held by the booking is returned, not a copy.
  expect(bookingTrip(travelModel(), booking)).toBe(trip);
  expect(bookingTrip(travelModel(), { ...booking, references: {} })).toBeUndefined();
  // A model of another workspace says nothing about this booking, even though the trip is there
  // among its references.
  expect(bookingTrip(travelModel({ workspaceId: "other" }), booking)).toBeUndefined();
  // A trip that carries a trip_id reference still isn't a booking, because the relation is
  // declared for another entity.
  expect(bookingTrip(travelModel(), { ...booking, reference: trip.reference })).toBeUndefined();
});
