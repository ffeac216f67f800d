import type { IpcResult } from "@shared/ipc/ipc-result";
import type { Subscribe } from "@shared/util/emitter";
import { useEffect, useEffectEvent, useState } from "react";
import { onReturn } from "./on-return";
import { isFormOpen, onFormsClosed } from "./open-forms";
import {
  type ChangeReason,
  keepsOffline,
  NOTHING_READ,
  ReadLifecycle,
  type ReadState,
} from "./read-lifecycle";

export const RELOAD_INTERVAL_MS = 60_000;

export interface LiveReadOptions<Value> {
  /** What is read. With another key everything starts over, and nothing of the old one is shown. */
  key: string;
  read(): Promise<IpcResult<Value>>;
  /** Tells of the changes after which this has to be read again. */
  subscribe: Subscribe<[ChangeReason]>;
  /** Without one, only changes and the user's return lead to another read. */
  intervalMs?: number;
  /** Whether the last value outlives a failure with this code; by default only while offline. */
  keepsValue?(error: string): boolean;
  /** What is shown until the first answer; nothing unless given. */
  first?(): ReadState<Value> | undefined;
  /** Called with the outcome of every read that counts. */
  onSettled?(state: ReadState<Value>): void;
  /** What was last known, when a failure with this code leaves no value. */
  recall?(error: string): Promise<Value | null>;
}

export interface LiveRead<Value> extends ReadState<Value> {
  /** Reads again now. */
  refresh(): Promise<void>;
}

const NOT_STARTED = { ...NOTHING_READ, refresh: async () => {} };

/** Keeps one answer of the host current while a view shows it. Nothing is read while the page is hidden. */
export function useLiveRead<Value>(options: LiveReadOptions<Value>): LiveRead<Value> {
  const { key, intervalMs, keepsValue = keepsOffline } = options;
  const [held, setHeld] = useState<LiveRead<Value> & { key: string }>();
  const read = useEffectEvent(() => options.read());
  const keeps = useEffectEvent((error: string) => keepsValue(error));
  const recall = useEffectEvent(async (error: string) => (await options.recall?.(error)) ?? null);
  const first = useEffectEvent(() => options.first?.());
  const settle = useEffectEvent((state: ReadState<Value>) => options.onSettled?.(state));
  const subscribe = useEffectEvent((listener: (reason: ChangeReason) => void) => options.subscribe(listener));

  useEffect(() => {
    let current: ReadState<Value> = NOTHING_READ;
    const reader = new ReadLifecycle<Value>(read, show, keeps, recall);
    function show(state: ReadState<Value>) {
      current = state;
      if (!state.loading) settle(state);
      const keepsShown = isFormOpen();
      setHeld((shown) => {
        const lastValue = keepsShown && shown?.key === key ? shown.value : null;
        return { ...state, value: state.value ?? lastValue, key, refresh };
      });
    }
    /** Ends what was shown only for the sake of an open form. */
    const letGo = () =>
      setHeld((shown) =>
        !shown || shown.value === current.value ? shown : { ...shown, value: current.value },
      );
    async function refresh() {
      if (!document.hidden) await reader.load();
    }

    reader.begin(first());
    void refresh();
    const unsubscribe = subscribe((reason) => {
      reader.invalidate(reason);
      void refresh();
    });
    const stopLooking = onReturn(refresh, intervalMs);
    const unfollow = onFormsClosed(letGo);
    return () => {
      reader.dispose();
      unsubscribe();
      unfollow();
      stopLooking();
    };
  }, [key, intervalMs]);

  return held?.key === key ? held : { ...NOT_STARTED, ...options.first?.() };
}
