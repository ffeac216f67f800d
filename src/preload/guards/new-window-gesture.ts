const MIDDLE_BUTTON = 1;

/** The clicks with which a browser opens a link in another tab or window. */
export function asksForNewWindow(event: MouseEvent): boolean {
  return event.button === MIDDLE_BUTTON || event.ctrlKey || event.metaKey || event.shiftKey;
}
