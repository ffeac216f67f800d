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
