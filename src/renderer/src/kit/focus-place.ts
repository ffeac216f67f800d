/** The keyboard goes on in what has opened, and not at a button there: a blank scrolls, and Tab leads to the button. */
export function focusPlace(place: HTMLElement | null | undefined): void {
  if (!place) return;
  place.tabIndex = -1;
  place.focus({ preventScroll: true });
}
