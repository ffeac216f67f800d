import type { MouseEvent } from "react";
import { flushSync } from "react-dom";

/**
 * For a button that stands below a list, alone or in a toolbar: adds to the list, and leads into the first field of what
 * was added.
 */
export function onAdd(add: () => void) {
  return ({ currentTarget }: MouseEvent<HTMLButtonElement>) => {
    flushSync(add);
    const line = currentTarget.closest(".toolbar") ?? currentTarget;
    line.previousElementSibling?.querySelector("input")?.focus();
  };
}
