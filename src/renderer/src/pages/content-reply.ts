import type { IpcResult } from "@shared/ipc/ipc-result";

const FAILED = { ok: false, error: "storage" } as const;

/** The host's answer about a content store; one that never comes counts as a failure of the storage. */
export function contentReply<Value>(ask: () => Promise<IpcResult<Value>>): Promise<IpcResult<Value>> {
  return ask().catch(() => FAILED);
}
