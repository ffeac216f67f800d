import { createEmitter } from "@shared/util/emitter";

const unopened = createEmitter<[url: string]>();

/** Tells of each address that no browser could open, or that the host refuses, as it does all but web addresses. */
export const onUnopenedLink = unopened.on;

/** A link's address for somebody who takes it along. No mail program knows "mailto:ada@example.org" behind "To:". */
export const addressToCopy = (url: string): string => url.replace(/^mailto:([^?]*).*/i, "$1");

/** Opens a web address in the system's browser. */
export function openExternal(url: string): void {
  oruDesktop.system.openExternal(url).catch(() => unopened.emit(addressToCopy(url)));
}
