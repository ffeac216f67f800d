import type { ChangeReason } from "@renderer/util/read-lifecycle";
import { type LiveRead, RELOAD_INTERVAL_MS, useLiveRead } from "@renderer/util/use-live-read";
import type { IpcResult } from "@shared/ipc/ipc-result";
import type { ZolModel } from "@shared/records/zol-model";
import type { Unsubscribe } from "@shared/util/emitter";

/** Calls back when the records of one of these workspaces changed, or their connection did. */
export function onRecordsChanged(
  workspaceIds: string[],
  listener: (reason: ChangeReason) => void,
): Unsubscribe {
  return oruDesktop.zol.onChanged((changedId, reason) => {
    if (workspaceIds.includes(changedId)) listener(reason);
  });
}

/**
 * One read of a workspace's hosted records, kept current while a view shows it. `key` names what is read: the identity
 * of a record, the text of a query. Being offline keeps the last value; any other failure takes it away.
 */
export function useZolRead<Value>(
  workspaceId: string,
  key: string,
  read: () => Promise<IpcResult<Value>>,
  recall?: (error: string) => Promise<Value | null>,
): LiveRead<Value> {
  return useLiveRead({
    key: JSON.stringify([workspaceId, key]),
    read,
    recall,
    subscribe: (listener) => onRecordsChanged([workspaceId], listener),
    intervalMs: RELOAD_INTERVAL_MS,
  });
}

/**
 * The workspace's record model; a workspace without a record service has none. It is the last one that was known while
 * the user has to sign in again, and right after a start without the network.
 */
export function useZolModel(workspaceId: string): LiveRead<ZolModel> {
  return useZolRead(
    workspaceId,
    `model:${workspaceId}`,
    () => oruDesktop.zol.model(workspaceId),
    async (error) => {
      if (error !== "offline" && error !== "access-denied") return null;
      const last = await oruDesktop.zol.lastModel(workspaceId);
      return last.ok ? last.value : null;
    },
  );
}
