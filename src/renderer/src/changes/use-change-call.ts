import { useCall } from "@renderer/util/use-call";
import type { IpcResult } from "@shared/ipc/ipc-result";

/** One call of a review at a time. Without an answer, nobody knows yet what became of the request. */
export function useChangeCall() {
  const { call, ...state } = useCall();
  return {
    ...state,
    call: <Value>(ask: () => Promise<IpcResult<Value>>) =>
      call(() => ask().catch(() => ({ ok: false as const, error: "unresolved" }))),
  };
}
