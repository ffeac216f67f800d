import { type RefObject, useLayoutEffect, useRef } from "react";

/**
 * A conversation opens at the beginning of its newest message, again once that is shown in full. Older messages come in
 * above without moving what is read.
 */
export function useReadingPosition(
  messages: readonly unknown[],
  isNewestDrawn: boolean,
): RefObject<HTMLUListElement | null> {
  const list = useRef<HTMLUListElement>(null);
  const oldest = useRef<{ element: HTMLElement; top: number }>(null);

  useLayoutEffect(() => {
    const scroller = list.current?.parentElement;
    // The browser holds the view steady by itself, except at the very top.
    if (scroller?.scrollTop === 0 && oldest.current)
      scroller.scrollTop = oldest.current.element.offsetTop - oldest.current.top;
    const element = list.current?.firstElementChild;
    oldest.current = element instanceof HTMLElement ? { element, top: element.offsetTop } : null;
  }, [messages]);

  useLayoutEffect(() => {
    const newest = list.current?.lastElementChild;
    const scroller = list.current?.parentElement;
    if (!newest || !scroller) return;
    scroller.scrollTop += newest.getBoundingClientRect().top - scroller.getBoundingClientRect().top;
  }, [isNewestDrawn]);

  return list;
}
