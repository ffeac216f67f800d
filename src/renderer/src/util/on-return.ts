import type { Unsubscribe } from "@shared/util/emitter";

/** Calls when the user or the network comes back, and at intervals, if one is given. */
export function onReturn(look: () => void, intervalMs?: number): Unsubscribe {
  const timer = intervalMs && setInterval(look, intervalMs);
  const listening = new AbortController();
  for (const name of ["focus", "online", "visibilitychange"]) {
    window.addEventListener(name, look, { signal: listening.signal });
  }
  return () => {
    clearInterval(timer);
    listening.abort();
  };
}
