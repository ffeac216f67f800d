import { type RefObject, useEffect, useLayoutEffect, useRef } from "react";

/** None that a key meant for scrolling would set to work: the main action of a place can't be taken back. */
const HEIRS = ":is(button:not(.primary), summary, input, select, textarea, [tabindex='-1']):not(:disabled)";

const hasNoFocus = () => document.activeElement === document.body;
/** A control that stays disabled still has the focus until the next frame is drawn. */
const isLosingFocus = () => hasNoFocus() || document.activeElement?.matches(":disabled") === true;

/** The element in focus, and all that it stands in up to the area. */
export function focusedPlaces(area: HTMLElement | null): HTMLElement[] {
  const places: HTMLElement[] = [];
  let place = hasNoFocus() ? null : document.activeElement;
  while (place instanceof HTMLElement && (places.length === 0 || area?.contains(place))) {
    places.push(place);
    place = place.parentElement;
  }
  return places;
}

/** What is left beside an element that has gone or stays locked, the nearest first. */
export function heirAmong(places: HTMLElement[]): HTMLElement | undefined {
  return places
    .flatMap((place) => [place, ...place.querySelectorAll<HTMLElement>(HEIRS)])
    .find((control) => control.matches(HEIRS) && control.checkVisibility());
}

/**
 * What runs locks the buttons, and so takes the focus from the one that was pressed. Every control gets it back when it
 * is unlocked; here the keyboard also goes on if it has gone with its row or form, or stays locked: at what is left beside
 * it in the area.
 */
export function useReturnedFocus(busy: boolean, area: RefObject<HTMLElement | null>): void {
  const places = useRef<HTMLElement[]>([]);
  useLayoutEffect(() => {
    if (busy) places.current = focusedPlaces(area.current);
    else if (isLosingFocus()) {
      const [pressed] = places.current;
      // What was pressed gets it back also as the main action: it can be tried again after a refusal.
      const isThere = pressed?.checkVisibility() && !pressed.matches(":disabled");
      const heir = isThere ? pressed : heirAmong(places.current);
      heir?.focus({ preventScroll: true });
    }
  }, [busy, area]);
}

/** For the title of what has replaced the pressed button: the keyboard goes on from there. */
export function useFocusIfLost<Target extends HTMLElement>(): RefObject<Target | null> {
  const ref = useRef<Target>(null);
  useEffect(() => {
    if (hasNoFocus()) ref.current?.focus({ preventScroll: true });
  }, []);
  return ref;
}
