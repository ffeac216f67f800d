/** Keeps the browser from acting as a browser: no keys, menus, windows or navigation of its own. */
import { chordOf, isBrowserCommand } from "@shared/shell/browser-keys";
import { SHELL_CHANNELS } from "@shared/shell/page-boot";
import type { HostLink } from "../bridge";
import { whenUnhandled } from "./last-in-line";
import { asksForNewWindow } from "./new-window-gesture";

const addressOf = (href: string | URL) =>
  URL.canParse(href, location.href) ? new URL(href, location.href) : null;

function guardLinks(requestWindow: (url: string) => void) {
  window.open = (url) => {
    const address = url && addressOf(url);
    if (address) requestWindow(address.href);
    return null;
  };

  function follow(event: MouseEvent) {
    const link =
      event.target instanceof Element
        ? event.target.closest<HTMLAnchorElement | SVGAElement>("a[*|href]")
        : null;
    if (!link || link.hasAttribute("download") || event.button > 1) return;
    // A link in a drawing wraps its properties.
    const { href, target } =
      link instanceof SVGAElement ? { href: link.href.baseVal, target: link.target.baseVal } : link;
    const address = addressOf(href);
    const wantsWindow = asksForNewWindow(event) || !["", "_self", "_top", "_parent"].includes(target);
    const leaves = address?.origin !== location.origin;
    if (wantsWindow || leaves) event.preventDefault();
    if (address && wantsWindow && leaves) requestWindow(address.href);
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
