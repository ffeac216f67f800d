import { useContentNavigation } from "@renderer/navigation/content-navigation";
import { followPlace } from "@renderer/navigation/follow-place";
import type {
  ContentNavigationTarget,
  ContentVisitMemory,
  RecordLocation,
} from "@renderer/navigation/navigation-target";
import { useLayoutEffect } from "react";

const navigation = useContentNavigation.getState;

const keyedDisclosures = (box: HTMLElement) =>
  Array.from(box.querySelectorAll<HTMLDetailsElement>("details[data-disclosure-key]"));

function openDisclosures(box: HTMLElement): Record<string, boolean> {
  return Object.fromEntries(
    keyedDisclosures(box).map(({ dataset, open }) => [dataset.disclosureKey ?? "", open]),
  );
}

const orderOf = (element: Element) => element.closest<HTMLElement>("[data-order-id]")?.dataset.orderId;

function findBooking(box: HTMLElement, { bookingId, orderId }: RecordLocation): HTMLElement | undefined {
  return Array.from(box.querySelectorAll<HTMLElement>("[data-booking-id]")).find(
    (element) => element.dataset.bookingId === bookingId && (!orderId || orderOf(element) === orderId),
  );
}

function findOrder(box: HTMLElement, { orderId }: RecordLocation): HTMLElement | undefined {
  return Array.from(box.querySelectorAll<HTMLElement>("[data-order-id]")).find(
    ({ dataset }) => dataset.orderId === orderId,
  );
}

function reveal(box: HTMLElement, element: HTMLElement): void {
  for (let at: HTMLElement | null = element; at && at !== box; at = at.parentElement) {
    if (at instanceof HTMLDetailsElement) at.open = true;
  }
  element.scrollIntoView({ block: "center", behavior: "instant" });
}

function showLocation(box: HTMLElement, location: RecordLocation): void {
  const booking = location.bookingId ? findBooking(box, location) : undefined;
  const order = location.orderId ? findOrder(box, location) : undefined;
  if (booking) {
    booking.dataset.navigationTarget = "true";
    reveal(box, booking);
    booking.focus({ preventScroll: true });
  } else if (order) reveal(box, order);
  else box.scrollTop = 0;
}

function restore(box: HTMLElement, location: RecordLocation = {}, memory: ContentVisitMemory = {}): void {
  for (const disclosure of keyedDisclosures(box)) {
    disclosure.open = memory.disclosures?.[disclosure.dataset.disclosureKey ?? ""] ?? disclosure.open;
  }
  if (memory.scrollTop !== undefined) box.scrollTop = memory.scrollTop;
  // A view of a single booking focuses it by itself.
  else if (box.querySelector("[data-booking-focus]")) box.scrollTop = 0;
  else showLocation(box, location);
}

/** Whether a visit, as it begins, has a place to show or to come back to, rather than its top. */
export const leadsToPlace = (target: ContentNavigationTarget | null): boolean =>
  target !== null && (target.location !== undefined || navigation().visits[target.nonce] !== undefined);

function followVisit(box: HTMLElement, target: ContentNavigationTarget, signal: AbortSignal): void {
  followPlace(box, target.nonce, signal, {
    isLed: leadsToPlace(target),
    restore: (memory) => restore(box, target.location, memory),
    describe: () => ({ scrollTop: box.scrollTop, disclosures: openDisclosures(box) }),
  });
}

/**
 * Puts the scroll box back to how the user left this visit, or shows the place that a first visit points at. This waits
 * until nothing inside says `data-navigation-ready="false"`; only then is anything remembered. Any other visit begins at
 * its top at once. Nobody who scrolls or works there while it loads is taken elsewhere.
 */
export function useContentVisit(box: HTMLElement | null, target: ContentNavigationTarget | null): void {
  useLayoutEffect(() => {
    if (!box) return;
    const listening = new AbortController();
    if (target) followVisit(box, target, listening.signal);
    return () => listening.abort();
  }, [box, target]);
}
