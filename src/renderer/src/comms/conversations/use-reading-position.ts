import { type RefObject, useLayoutEffect, useRef } from "react";

/**
 * A conversation opens at the beginning of the message with this index, again once that is shown in full. Older messages
 * come in above without moving what is read.
 */
export function useReadingPosition(
  messages: readonly unknown[],
  landing: number,
  isLandingDrawn: boolean,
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
    const message = list.current?.children[landing];
    const scroller = list.current?.parentElement;
    if (!message || !scroller) return;
    scroller.scrollTop += message.getBoundingClientRect().top - scroller.getBoundingClientRect().top;
  }, [isLandingDrawn]);

  return list;
}
