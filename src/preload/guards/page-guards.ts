/** Keeps the browser from acting as a browser: no keys, menus, windows or navigation of its own. */
import { chordOf, isBrowserCommand } from "@shared/shell/browser-keys";
import { SHELL_CHANNELS } from "@shared/shell/page-boot";
import type { HostLink } from "../bridge";
import { whenUnhandled } from "./last-in-line";
import { asksForNewWindow } from "./new-window-gesture";

function guardLinks(requestWindow: (url: string) => void) {
  window.open = (url) => {
    if (url && URL.canParse(url, location.href)) requestWindow(new URL(url, location.href).href);
    return null;
  };

  function follow(event: MouseEvent) {
    const anchor = event.target instanceof Element ? event.target.closest("a[href]") : null;
    if (!(anchor instanceof HTMLAnchorElement) || anchor.hasAttribute("download") || event.button > 1) return;
    const wantsWindow = asksForNewWindow(event) || !["", "_self", "_top", "_parent"].includes(anchor.target);
    if (wantsWindow || anchor.origin !== location.origin) event.preventDefault();
    if (wantsWindow && anchor.origin !== location.origin) requestWindow(anchor.href);
  }
  whenUnhandled("click", follow);
  whenUnhandled("auxclick", follow);
}

function isInField({ target }: Event): boolean {
  return target instanceof Element && target.matches(":read-write");
}

/** The browser would open whatever is dropped where nobody takes it. Text may still go into a field. */
function refuseDrag(event: DragEvent) {
  if (!event.dataTransfer || (isInField(event) && !event.dataTransfer.types.includes("Files"))) return;
  event.preventDefault();
  event.dataTransfer.dropEffect = "none";
}

export function guardPage(link: HostLink, platform: string): void {
  // Always objecting turns every close and navigation into a question that the host answers.
  addEventListener("beforeunload", (event) => event.preventDefault());

  whenUnhandled("keydown", (event) => {
    if (!event.isTrusted || !isBrowserCommand(event, platform)) return;
    event.preventDefault();
    if (!event.repeat) link.send(SHELL_CHANNELS.key, [chordOf(event)]);
  });
  // The menu for text, with paste and spelling, is the only one of the browser's that fits an application.
  whenUnhandled("contextmenu", (event) => isInField(event) || event.preventDefault());
  whenUnhandled("dragover", refuseDrag);
  whenUnhandled("drop", refuseDrag);
  guardLinks((url) => link.send(SHELL_CHANNELS.openWindow, [url]));
}
