import type { Caller } from "@main/shell/ipc-types";
import { isTrustedRendererUrl } from "@main/shell/renderer-origin";

export function isTrustedSender({ url, isMainFrame }: Caller): boolean {
  return isMainFrame && url !== undefined && isTrustedRendererUrl(url);
}

export function assertTrustedSender(caller: Caller): void {
  if (!isTrustedSender(caller)) throw new Error("Unauthorized IPC sender");
}
