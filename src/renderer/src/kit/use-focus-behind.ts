import { useState } from "react";

/** Where the user is: still where they were, unless they have turned to another field, or to a pane that has its own. */
function placeNow(before: HTMLElement | null): HTMLElement | null {
  const focused = document.activeElement;
  // What has just been hidden keeps the focus until the next frame is drawn.
  if (!(focused instanceof HTMLElement) || focused.closest("[hidden]")) return before;
  const pane = focused.closest(":read-write, :has(:read-write)");
  if (before && pane?.contains(before)) return before;
  return focused === document.body ? null : focused;
}

/** For a dialog that nobody asked for: where the user goes on after it, also if they hid it and did something else first. */
export function useFocusBehind(isShown: boolean): boolean | (() => HTMLElement) {
  const [wasShown, setWasShown] = useState(false);
  const [place, setPlace] = useState<HTMLElement | null>(null);
  const [hasFocus, setHasFocus] = useState(false);
  if (isShown !== wasShown) {
    setWasShown(isShown);
    if (isShown) {
      const next = placeNow(place);
      setPlace(next);
      setHasFocus(next === document.activeElement);
    }
  }
  // Where nothing had the focus, the library would lead it to what an earlier dialog was opened from.
  return place !== null && (hasFocus || (() => place));
}
