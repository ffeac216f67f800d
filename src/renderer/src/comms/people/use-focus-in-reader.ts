import { type RefObject, useEffect, useRef } from "react";

/**
 * What is opened appears elsewhere, and may hide the button that was pressed. The focus goes to the reader with it, and
 * back once the reader is closed.
 */
export function useFocusInReader(reading: object | null): RefObject<HTMLDivElement | null> {
  const reader = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const back = reading && reader.current?.querySelector<HTMLElement>("button");
    if (!back) return;
    const opener = document.activeElement;
    back.focus({ preventScroll: true });
    reader.current?.scrollIntoView({ block: "start" });
    return () => {
      if (opener instanceof HTMLElement && document.activeElement === document.body) opener.focus();
    };
  }, [reading]);
  return reader;
}
