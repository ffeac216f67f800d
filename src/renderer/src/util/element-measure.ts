import { useMemo, useState } from "react";

type Read<Value> = (element: HTMLElement) => Value;

/** Measures at once and on every change of size, except while the element is hidden and all its sizes read 0. */
function createMeasureRef<Value>(read: Read<Value>, onMeasure: (value: Value) => void) {
  return (element: HTMLElement | null) => {
    if (!element) return;
    const measure = () => element.getClientRects().length > 0 && onMeasure(read(element));
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    measure();
    return () => observer.disconnect();
  };
}

/** `const [width, ref] = useElementMeasure(readClientWidth, 0)` */
export function useElementMeasure<Value>(read: Read<Value>, fallback: Value) {
  const [value, setValue] = useState(fallback);
  return [value, useMemo(() => createMeasureRef(read, setValue), [read])] as const;
}

export function readClientWidth(element: HTMLElement): number {
  return element.clientWidth;
}

/** A `ref` for a box that may scroll sideways: it is a stop of the Tab key only while there is something to scroll. */
export function tabStopWhileScrollable(element: HTMLElement | null) {
  if (!element) return;
  const observer = new ResizeObserver(() => {
    if (element.scrollWidth > element.clientWidth) element.tabIndex = 0;
    else element.removeAttribute("tabindex");
  });
  // A line that grows too long adds a scroll bar, which only this box includes.
  observer.observe(element, { box: "border-box" });
  return () => observer.disconnect();
}
