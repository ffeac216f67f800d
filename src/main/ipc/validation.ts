import type { Caller } from "@main/shell/ipc-types";
import { isTrustedRendererUrl } from "@main/shell/renderer-origin";

export function isTrustedSender({ url, isMainFrame }: Caller): boolean {
  return isMainFrame && url !== undefined && isTrustedRendererUrl(url);
}

const UNAUTHORIZED = "Unauthorized IPC sender";

/** `embeddedRefusal` is what a frame within our own page hears. */
export function assertTrustedSender(caller: Caller, embeddedRefusal = UNAUTHORIZED): void {
  if (isTrustedSender(caller)) return;
  throw new Error(isTrustedSender({ ...caller, isMainFrame: true }) ? embeddedRefusal : UNAUTHORIZED);
}
