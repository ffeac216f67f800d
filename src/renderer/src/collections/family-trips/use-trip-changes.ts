import { useCall } from "@renderer/util/use-call";
import type { TextKey } from "@shared/i18n/translate";
import type { FamilyTravelReceipt, FamilyTripCommand } from "@shared/records/family-travel";
import { useState } from "react";
import { usePendingTripRequest } from "./trip-requests";

/** The one way in which an open trip is changed. `refresh` reads again what a change may touch. */
export function useTripChanges(workspaceId: string, refresh: () => Promise<unknown>) {
  const { value: pending, refresh: refreshPending } = usePendingTripRequest(workspaceId);
  const { busy, error, call } = useCall();
  const [done, setDone] = useState<TextKey | null>(null);

  /** `settle` runs on success, even when the view has gone meanwhile. */
  async function run(
    command: FamilyTripCommand,
    success: TextKey,
    settle?: (receipt: FamilyTravelReceipt) => void,
  ): Promise<void> {
    setDone(null);
    const reply = await call(async () => {
      const answer = await oruDesktop.zol.familyTravelCommand(workspaceId, command);
      if (answer.ok) settle?.(answer.value);
      return answer;
    });
    await refreshPending();
    if (!reply?.ok) return;
    setDone(success);
    await refresh();
  }

  /** Asks what became of the pending request. */
  async function check(): Promise<void> {
    if (!pending) return;
    const reply = await call(() => oruDesktop.zol.familyTravelReceipt(workspaceId, pending.requestId));
    if (reply?.ok) await Promise.all([refreshPending(), refresh()]);
  }

  return { pending, busy, error, done, run, check };
}
