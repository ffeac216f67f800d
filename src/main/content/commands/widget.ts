import { refuseUnless } from "@main/content/content-error";
import type { StoreContext } from "@main/content/store/store-context";
import { transaction } from "@main/content/store/transaction";
import type { CommandOf } from "@shared/content/content-command";
import { CONTENT_MODEL } from "@shared/content/content-model";
import type { Edit } from "./edit";

const SHORTEST_INTERVAL_MS = 1_000;
const RETRY_INTERVAL_MS = 60_000;
const STALE_BY_MS = 300_000;

export function setWidget({ store, state }: Edit, { enabled, scenario }: CommandOf<"widget">): void {
  refuseUnless(state.starter === "travel", "invalid");
  state.widget = {
    ...(state.widget ?? { checkedAt: null, observedAt: null, sequence: 0, error: false }),
    enabled,
    scenario,
    nextAt: enabled ? store.now() : null,
  };
}

/** Takes the next reading of the simulated status feed. */
export function refreshWidget(store: StoreContext): void {
  transaction(store, "widget-refresh", ({ widget }) => {
    refuseUnless(widget, "missing");
    const now = store.now();
    // Of a clock that was set back, the last reading lies in the future.
    if (widget.checkedAt !== null && Math.abs(now - widget.checkedAt) < SHORTEST_INTERVAL_MS) return;
    widget.checkedAt = now;
    widget.error = widget.scenario === "failure";
    if (!widget.error) {
      widget.sequence += 1;
      widget.observedAt = widget.scenario === "stale" ? now - STALE_BY_MS : now;
    }
    const interval = widget.error ? RETRY_INTERVAL_MS : CONTENT_MODEL.refreshIntervalMs;
    widget.nextAt = widget.enabled ? now + interval : null;
  });
}
