import { useCall } from "@renderer/util/use-call";
import type { TextKey } from "@shared/i18n/translate";
import type { FamilyTravelReceipt, FamilyTripCommand } from "@shared/records/family-travel";
import { useState } from "react";
import { usePendingTripRequest } from "./trip-requests";
import { forgetNewTrip } from "./working-copies";

const SUCCESS: Partial<Record<FamilyTripCommand["type"], TextKey>> = {
  "travel.trip.draft.replace": "familyTravel.draftSaved",
  "travel.trip.plan.accept": "familyTravel.planAccepted",
  "travel.person.create": "familyTravel.saveAssignment",
};

/** The one way in which trips are changed. `refresh` reads again what a change may touch. */
export function useTripChanges(workspaceId: string, refresh: () => Promise<unknown>) {
  const { value: pending, refresh: refreshPending } = usePendingTripRequest(workspaceId);
  const { busy, error, call } = useCall();
  const [done, setDone] = useState<TextKey>();

  /** `settle` runs on success, even when the view has gone meanwhile. */
  async function run(command: FamilyTripCommand, settle?: (receipt: FamilyTravelReceipt) => void) {
    if (pending) return undefined;
    setDone(undefined);
    const reply = await call(async () => {
      const answer = await oruDesktop.zol.familyTravelCommand(workspaceId, command);
      if (answer.ok) settle?.(answer.value);
      return answer;
    });
    void refreshPending();
    if (!reply?.ok) return undefined;
    setDone(SUCCESS[command.type]);
    void refresh();
    return reply.value;
  }

  /** Asks what became of the pending request. */
  async function check(): Promise<void> {
    if (!pending) return;
    const reply = await call(async () => {
      const answer = await oruDesktop.zol.familyTravelReceipt(workspaceId, pending.requestId);
      if (answer.ok && answer.value.commandType === "travel.trip.create") forgetNewTrip(workspaceId);
      return answer;
    });
    void refreshPending();
    if (reply?.ok) void refresh();
  }

  return { pending, busy, error, done, run, check };
}

export type TripChanges = ReturnType<typeof useTripChanges>;
