import { useState } from "react";
import { focusedPlaces, heirAmong } from "./use-returned-focus";

const AREAS = "main, [aria-modal='true']";

/** Where the user is: still where they were, unless they have turned to another field, or to a pane that has its own. */
function placeNow(before: HTMLElement | null): HTMLElement | null {
  const focused = document.activeElement;
  // What has just been hidden keeps the focus until the next frame is drawn.
  if (!(focused instanceof HTMLElement) || focused.closest("[hidden]")) return before;
  const pane = focused.closest(":read-write, :has(:read-write)");
  if (before && pane?.contains(before)) return before;
  return focused === document.body ? null : focused;
}

/**
 * Where the user goes on after a dialog. After one that nobody asked for, this is right also if they hid it and did
 * something else first. What a dialog was opened from may be gone by its end: then it is what is left beside that.
 */
export function useFocusBehind(isShown: boolean): boolean | (() => HTMLElement | boolean) {
  const [wasShown, setWasShown] = useState(false);
  const [places, setPlaces] = useState<HTMLElement[]>([]);
  const [hasFocus, setHasFocus] = useState(false);
  const [place = null] = places;
  if (isShown !== wasShown) {
    setWasShown(isShown);
    if (isShown) {
      const next = placeNow(place);
      setHasFocus(next === document.activeElement);
      if (next !== place) setPlaces(next ? focusedPlaces(next.closest(AREAS)) : []);
    }
  }

  function placeAfter() {
    // What closed the dialog may have led the user elsewhere.
    if (hasFocus && document.activeElement?.closest("#root")) return false;
    return place?.isConnected ? hasFocus || place : (heirAmong(places) ?? true);
  }
  // Where nothing had the focus, the library would lead it to what an earlier dialog was opened from.
  return place !== null && placeAfter;
}
