import { useCall } from "@renderer/util/use-call";
import type { TextKey } from "@shared/i18n/translate";
import type { FamilyTravelReceipt, FamilyTripCommand } from "@shared/records/family-travel";
import { useState } from "react";
import { forgetNewTrip } from "./new-trip";
import { usePendingTripRequest } from "./trip-requests";
import { settlePlan } from "./working-copies";

const SUCCESS: Partial<Record<FamilyTripCommand["type"], TextKey>> = {
  "travel.trip.draft.replace": "familyTravel.draftSaved",
  "travel.trip.plan.accept": "familyTravel.planAccepted",
  "travel.person.create": "familyTravel.saveAssignment",
};

interface Outcomes {
  /** It is done, and maybe the view has gone meanwhile. */
  settle?(receipt: FamilyTravelReceipt): void;
  /** It was refused, since somebody else's change came first. */
  overtaken?(): Promise<unknown>;
}

/** What is typed here was in it, and is saved now. */
function settleTyped(workspaceId: string, receipt: FamilyTravelReceipt): void {
  if (receipt.commandType === "travel.trip.create") forgetNewTrip(workspaceId);
  if (receipt.commandType === "travel.trip.draft.replace") settlePlan(workspaceId, receipt);
}

/** The one way in which trips are changed. `refresh` reads again what a change may touch. */
export function useTripChanges(workspaceId: string, refresh: () => Promise<unknown>) {
  const { value: pending, refresh: refreshPending } = usePendingTripRequest(workspaceId);
  const { busy, error, call } = useCall();
  const [done, setDone] = useState<TextKey>();

  async function run(command: FamilyTripCommand, { settle, overtaken = refresh }: Outcomes = {}) {
    if (pending) return undefined;
    setDone(undefined);
    const reply = await call(async () => {
      const answer = await oruDesktop.zol.familyTravelCommand(workspaceId, command);
      if (answer.ok) {
        settleTyped(workspaceId, answer.value);
        settle?.(answer.value);
      } else if (answer.error === "conflict") await overtaken();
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
      if (answer.ok) settleTyped(workspaceId, answer.value);
      return answer;
    });
    void refreshPending();
    if (reply?.ok) void refresh();
  }

  return { pending, busy, error, done, run, check };
}

export type TripChanges = ReturnType<typeof useTripChanges>;
