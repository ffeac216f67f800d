/** Opens a web address in the system's browser. The host refuses every other kind, and that is not reported. */
export function openExternal(url: string): void {
  oruDesktop.system.openExternal(url).catch(() => {});
}
