import { focusPlace } from "@renderer/kit/focus-place";
import { type RefObject, useLayoutEffect, useRef } from "react";

const hasFocus = () => {
  const { activeElement } = document;
  return activeElement !== document.body && activeElement?.checkVisibility() === true;
};

/**
 * Opening an item can hide the list, its conversation takes the item's place, and closing it removes the reader, each with
 * the button that was pressed. The keyboard then goes on in what is left: in the reader, or at the item that was open.
 */
export function useReaderFocus(panes: RefObject<HTMLElement | null>, shown: object | null): void {
  const opener = useRef<HTMLElement>(null);
  useLayoutEffect(() => {
    const find = (selector: string) => panes.current?.querySelector<HTMLElement>(selector);
    if (shown) {
      opener.current = find(".list [aria-current] button") ?? null;
      if (!hasFocus()) focusPlace(find(".detail"));
    } else if (opener.current) {
      const heir = opener.current.isConnected ? opener.current : find(".list button");
      if (!hasFocus()) heir?.focus();
      opener.current = null;
    }
  }, [panes, shown]);
}
