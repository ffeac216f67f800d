/** What only the page can see of its window. */
import { MENU_CHOICE_EVENT, SHELL_CHANNELS } from "@shared/shell/page-boot";
import { PREVIEW_ELEMENT } from "@shared/shell/preview-element";
import type { HostLink } from "./bridge";

const PREVIEW_FOCUS_POLL_MS = 500;
const RESIZE_SETTLE_MS = 400;
const CHANGE_REPORT_MS = 2000;

export function reportFocus(link: HostLink): void {
  let reported: string | undefined;
  let poll: ReturnType<typeof setTimeout> | undefined;

  function report() {
    const state = [document.hasFocus(), document.visibilityState === "visible"];
    if (String(state) !== reported) link.send(SHELL_CHANNELS.focus, state);
    reported = String(state);
    // While a preview holds the focus, no event tells this document that the window lost or regained it.
    clearTimeout(poll);
    if (document.activeElement?.localName === PREVIEW_ELEMENT)
      poll = setTimeout(report, PREVIEW_FOCUS_POLL_MS);
  }

  addEventListener("focus", report);
  addEventListener("blur", () => setTimeout(report));
  addEventListener("DOMContentLoaded", report);
  document.addEventListener("visibilitychange", report);
}

/** A choice in the page's menu reaches the host as the item's accelerator would. */
export function reportMenuChoices(link: HostLink): void {
  addEventListener(MENU_CHOICE_EVENT, (event) => {
    if (event instanceof CustomEvent) link.send(SHELL_CHANNELS.key, [event.detail]);
  });
}

export function reportResizes(link: HostLink): void {
  let settle: ReturnType<typeof setTimeout> | undefined;
  addEventListener("resize", () => {
    clearTimeout(settle);
    settle = setTimeout(() => link.send(SHELL_CHANNELS.resized, []), RESIZE_SETTLE_MS);
  });
}

export function reportChanges(link: HostLink): void {
  const observer = new MutationObserver(() => {
    observer.disconnect();
    setTimeout(() => {
      link.send(SHELL_CHANNELS.changed, []);
      observe();
    }, CHANGE_REPORT_MS);
  });
  const observe = () =>
    observer.observe(document, { subtree: true, childList: true, attributes: true, characterData: true });
  observe();
}
