import type { ChangeReason, ReadState } from "@renderer/util/read-lifecycle";
import { type LiveRead, RELOAD_INTERVAL_MS, useLiveRead } from "@renderer/util/use-live-read";
import type { IpcResult } from "@shared/ipc/ipc-result";
import type { ZolModel } from "@shared/records/zol-model";
import type { Unsubscribe } from "@shared/util/emitter";
import { createContext, use } from "react";
import { LastReadsContext } from "./last-reads";
import { ShownErrorContext } from "./shown-error";

/** Calls back when the records of one of these workspaces changed, or their connection did. */
export function onRecordsChanged(
  workspaceIds: string[],
  listener: (reason: ChangeReason) => void,
): Unsubscribe {
  return oruDesktop.zol.onChanged((changedId, reason) => {
    if (workspaceIds.includes(changedId)) listener(reason);
  });
}

/** Hears after every read of a part of the screen whether the service was away, which one part finds out first. */
export const OutageListenerContext = createContext<(isAway: boolean) => void>(() => {});

type Read<Value> = () => Promise<IpcResult<Value>>;

const liveRead = <Value>(workspaceId: string, key: string, read: Read<Value>) => ({
  key: JSON.stringify([workspaceId, key]),
  read,
  subscribe: (listener: (reason: ChangeReason) => void) => onRecordsChanged([workspaceId], listener),
  intervalMs: RELOAD_INTERVAL_MS,
});

/**
 * One read of a workspace's hosted records, kept current while a view shows it. `key` names what is read: the identity
 * of a record, the text of a query. It begins with what was last read under that key. Being offline keeps the last value;
 * any other failure takes it away.
 */
export function useZolRead<Value>(
  workspaceId: string,
  key: string,
  read: Read<Value>,
  recall?: (error: string) => Promise<Value | null>,
): LiveRead<Value> {
  const options = liveRead(workspaceId, key, read);
  const lastReads = use(LastReadsContext);
  const shownError = use(ShownErrorContext);
  const tellOutage = use(OutageListenerContext);
  return useLiveRead({
    ...options,
    first: () => lastReads?.first(options.key, shownError) as ReadState<Value> | undefined,
    onSettled(state) {
      lastReads?.keep(workspaceId, options.key, state);
      tellOutage(state.error === "offline");
    },
    recall: async (error) => {
      const last = error === "offline" ? (lastReads?.last(options.key) as Value | null | undefined) : null;
      return last ?? (await recall?.(error)) ?? null;
    },
  });
}

/** The same, but it begins with nothing: for a form that builds on the first answer, and for what this machine keeps. */
export const useFreshZolRead = <Value>(
  workspaceId: string,
  key: string,
  read: Read<Value>,
): LiveRead<Value> => useLiveRead(liveRead(workspaceId, key, read));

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
