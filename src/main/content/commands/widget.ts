/*
 * Switches the status widget of a travel store on or off and advances its simulated readings,
 * which depend on the chosen scenario and the time passed in.
 */
import { refuseUnless } from "@main/content/content-error";
import type { StoreContext } from "@main/content/store/store-context";
import { transaction } from "@main/content/store/transaction";
import type { CommandOf } from "@shared/content/content-command";
import { CONTENT_MODEL } from "@shared/content/content-model";
import type { ContentWidget } from "@shared/content/types";
import type { Edit } from "./edit";

const SHORTEST_INTERVAL_MS = 1_000;
const RETRY_INTERVAL_MS = 60_000;
const STALE_BY_MS = 300_000;

export function setWidget({ store, state }: Edit, { enabled, scenario }: CommandOf<"widget">): void {
  refuseUnless(state.starter === "travel", "invalid");
  // Earlier readings survive a change of settings. Enabling makes the next reading due at once.
  state.widget = {
    ...(state.widget ?? { checkedAt: null, observedAt: null, sequence: 0, error: false }),
    enabled,
    scenario,
    nextAt: enabled ? store.now() : null,
  };
}

export function refreshWidget(store: StoreContext): void {
  transaction(store, "widget-refresh", (state) => {
    refuseUnless(state.widget, "missing");
    state.widget = nextReading(state.widget, store.now());
  });
}

/** The next reading of the simulated status feed. */
export function nextReading(widget: ContentWidget, now: number): ContentWidget {
  // Of a clock that was set back, the last reading lies in the future.
  if (widget.checkedAt !== null && Math.abs(now - widget.checkedAt) < SHORTEST_INTERVAL_MS) return widget;
  // Reached when at least 1,000 ms lie between the readings; at 999 the same object is returned.
  const { enabled, scenario, sequence } = widget;
  const error = scenario === "failure";
  const interval = error ? RETRY_INTERVAL_MS : CONTENT_MODEL.refreshIntervalMs;
  // A failure keeps the old sequence and observation time. A stale reading at 1,000,000 counts up
  // but reports 700,000 as observed.
  return {
    ...widget,
    checkedAt: now,
    error,
    ...(!error && { sequence: sequence + 1, observedAt: scenario === "stale" ? now - STALE_BY_MS : now }),
    nextAt: enabled ? now + interval : null,
  };
}
