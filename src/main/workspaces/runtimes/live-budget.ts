import { appLog } from "@main/log/app-log";
import { isMidTurn } from "@shared/workspaces/session-runtime";
import type { SessionRuntime } from "./session-runtime";

export const MAX_LIVE_SESSION_RUNTIMES = 6;

/**
 * Makes room for one more engine by stopping the idle background ones that were used longest ago. With too few
 * of those the budget is exceeded: better that than killing a turn the user waits on.
 */
export function enforceLiveRuntimeBudget(runtimes: SessionRuntime[], active: SessionRuntime | null): void {
  const live = runtimes.filter((runtime) => runtime.isLive);
  const excess = Math.max(0, live.length + 1 - MAX_LIVE_SESSION_RUNTIMES);
  const evictable = live
    .filter((runtime) => runtime !== active && runtime.status === "running" && !isMidTurn(runtime))
    .sort((a, b) => a.lastActiveAt - b.lastActiveAt);
  for (const victim of evictable.slice(0, excess)) {
    appLog.info(
      "workspaces",
      `Stopped idle session runtime ${victim.id} to stay within ${MAX_LIVE_SESSION_RUNTIMES} live Oru processes`,
    );
    victim.stop();
  }
}
