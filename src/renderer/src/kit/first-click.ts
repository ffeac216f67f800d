import type { MouseEvent } from "react";

/**
 * For a button that can take another's place between the two clicks of a double click, or that must not do the same
 * thing twice.
 */
export const onFirstClick = (action: () => unknown) => (event: MouseEvent) => {
  if (event.detail < 2) action();
};

/** Leaves out the second half of a double click alone: whoever goes on clicking, as on Stop, means it. */
export const exceptSecondClick = (action: () => unknown) => (event: MouseEvent) => {
  if (event.detail !== 2) action();
};
