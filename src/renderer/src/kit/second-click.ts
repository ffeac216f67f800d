/** So soon after a press has led somewhere, the next one is the second of two that were meant for the same thing. */
export const DOUBLE_PRESS_MS = 500;

/**
 * For `onClickCapture`, where the first click puts another button under the pointer: the next row's, or the next
 * step's. The second one of a double click was not meant for that.
 */
export function ignoreSecondClick(
  event: Pick<MouseEvent, "detail" | "preventDefault" | "stopPropagation">,
): void {
  if (event.detail <= 1) return;
  event.preventDefault();
  event.stopPropagation();
}

/**
 * For a place that a click can lead to: until something in it is pressed anew, the rest of a double click neither selects
 * its text nor presses the button that it now meets.
 */
export function ignoreRestOfDoubleClick(place: HTMLElement, signal: AbortSignal): void {
  let sawFirstPress = false;
  function onPress(event: MouseEvent) {
    if (event.detail <= 1) sawFirstPress = true;
    else if (!sawFirstPress) event.preventDefault();
  }
  const onClick = (event: MouseEvent) => void (sawFirstPress || ignoreSecondClick(event));
  place.addEventListener("mousedown", onPress, { signal, capture: true });
  place.addEventListener("click", onClick, { signal, capture: true });
}
