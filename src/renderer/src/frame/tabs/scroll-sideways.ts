import type { WheelEvent } from "react";

/** The strips have no scroll bar, and most mice have only the upright wheel. */
export function scrollSideways({ currentTarget, deltaX, deltaY }: WheelEvent): void {
  if (deltaX === 0) currentTarget.scrollLeft += deltaY;
}
