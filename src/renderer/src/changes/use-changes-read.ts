import { type LiveRead, useLiveRead } from "@renderer/util/use-live-read";
import type { IpcResult } from "@shared/ipc/ipc-result";

/** Something of a workspace's proposals and drafts, kept current. A failed read leaves the last answer. */
export function useChangesRead<Value>(
  workspaceId: string,
  key: string,
  read: () => Promise<IpcResult<Value>>,
): LiveRead<Value> {
  return useLiveRead({
    key: JSON.stringify([workspaceId, key]),
    read,
    subscribe: (listener) =>
      oruDesktop.changes.onChanged((changedId) => {
        if (changedId === workspaceId) listener("content");
      }),
    keepsValue: () => true,
  });
}
