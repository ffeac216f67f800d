import type { MouseEvent } from "react";
import { flushSync } from "react-dom";
import { typeAnew } from "./type-anew";

/**
 * For a button that stands below a list, alone or in a toolbar: adds to the list, and leads into the first field of what
 * was added.
 */
export function onAdd(add: () => void) {
  return ({ currentTarget, detail }: MouseEvent<HTMLButtonElement>) => {
    flushSync(add);
    const line = currentTarget.closest(".toolbar") ?? currentTarget;
    const added = line.previousElementSibling;
    const field = added?.querySelector("input");
    if (!(added instanceof HTMLElement) || !field) return;
    field.focus();
    // However late a key presses the button again, that must not send the form around it.
    typeAnew(field, detail === 0 ? Number.POSITIVE_INFINITY : undefined);
  };
}
