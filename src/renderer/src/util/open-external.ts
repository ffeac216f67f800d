import { createEmitter } from "@shared/util/emitter";

const unopened = createEmitter<[url: string]>();

/** Tells of each address that no browser could open, or that the host refuses, as it does all but web addresses. */
export const onUnopenedLink = unopened.on;

/** Opens a web address in the system's browser. */
export function openExternal(url: string): void {
  oruDesktop.system.openExternal(url).catch(() => unopened.emit(url));
}
