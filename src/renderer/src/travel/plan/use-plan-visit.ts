import { useContentNavigation } from "@renderer/navigation/content-navigation";
import type { ContentVisitMemory, RecordLocation } from "@renderer/navigation/navigation-target";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import { useState } from "react";

type PlanMemory = Pick<ContentVisitMemory, "version" | "gantt">;

interface PlanVisit {
  memory: PlanMemory;
  remember(patch: PlanMemory): void;
  /** The place in the trip that the user was sent to. */
  location: RecordLocation;
}

/** What the user chose to see of a trip's plan, kept with the visit, so that going back brings it back. */
export function usePlanVisit(trip: ZolReference, bookingId?: string): PlanVisit {
  const target = useContentNavigation((state) => state.target);
  const record = target?.record;
  const isTrip = record !== undefined && zolIdentity(record) === zolIdentity(trip);
  const isBooking = record !== undefined && record.recordId === bookingId;
  const nonce = isTrip || isBooking ? target?.nonce : undefined;
  const visited = useContentNavigation(({ visits }) => (nonce === undefined ? undefined : visits[nonce]));
  const [unvisited, setUnvisited] = useState<PlanMemory>({});
  return {
    memory: nonce === undefined ? unvisited : (visited ?? {}),
    remember(patch) {
      if (nonce === undefined) setUnvisited((current) => ({ ...current, ...patch }));
      else useContentNavigation.getState().remember(nonce, patch);
    },
    location: (isTrip && target?.location) || {},
  };
}
