import { focusPlace } from "@renderer/kit/focus-place";
import { type RefObject, useEffect, useRef } from "react";

/**
 * What is opened appears elsewhere, and may hide the button that was pressed. The focus goes to the reader with it, and
 * back once the reader is closed.
 */
export function useFocusInReader(reading: object | null): RefObject<HTMLDivElement | null> {
  const reader = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const { current } = reader;
    if (!current?.firstElementChild) return;
    const opener = document.activeElement;
    focusPlace(current);
    // The head of the person's page stays above it, and is higher in a narrow window or with an error.
    const head = current.closest("section[aria-label]")?.firstElementChild;
    current.style.scrollMarginTop = `${head?.clientHeight ?? 0}px`;
    current.scrollIntoView({ block: "start" });
    return () => {
      if (opener instanceof HTMLElement && document.activeElement === document.body) opener.focus();
    };
  }, [reading]);
  return reader;
}
