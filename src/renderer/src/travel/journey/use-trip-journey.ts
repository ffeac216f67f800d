import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import type { JourneyBinding, JourneyManifest } from "@shared/records/journey";
import { errorMessage } from "@shared/util/errors";
import { useEffect, useEffectEvent, useRef, useState } from "react";

/** The journeys of a trip's items. Without a revision of the trip, none are read. */
export function useTripJourney(workspaceId: string, trip: ZolReference, tripRevision: string | undefined) {
  const [binding, setBinding] = useState<JourneyBinding | null>(null);
  const [manifest, setManifest] = useState<JourneyManifest | null>(null);
  const [error, setError] = useState<string | null>(null);
  const latest = useRef<object>(null);

  /** Only the newest request may change what is shown. */
  async function show<Value>(request: Promise<Value>, take: (value: Value) => void) {
    const mark = {};
    latest.current = mark;
    setError(null);
    try {
      const value = await request;
      if (latest.current === mark) take(value);
    } catch (failure) {
      if (latest.current === mark) setError(errorMessage(failure));
    }
  }

  const readBinding = useEffectEvent(() => show(oruDesktop.journey.binding(workspaceId, trip), setBinding));
  const identity = zolIdentity(trip);
  useEffect(() => {
    if (tripRevision === undefined) return;
    void readBinding();
    return () => {
      latest.current = null;
      setBinding(null);
      setManifest(null);
    };
  }, [workspaceId, identity, tripRevision]);

  return {
    binding,
    /** The items that were linked while the trip was as it is now. */
    itemIds: binding?.localTripRevision === tripRevision ? Object.keys(binding?.itemLinks ?? {}) : [],
    manifest,
    error,
    onBound: setBinding,
    explore: (itemId: string) => void show(oruDesktop.journey.read(workspaceId, trip, itemId), setManifest),
    close: () => setManifest(null),
  };
}

export type TripJourneyState = ReturnType<typeof useTripJourney>;
