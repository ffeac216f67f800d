/*
 * Finds the trips that a filed document refers to, lets the caller choose one of them, and reads
 * the operation state of that choice. The first effect loads the workspace's model and the trips
 * and selects the first trip. The second follows the selection and reads its state. Both drop a
 * late answer through a stale guard, and a failure in either one ends in the shared `failed`.
 */
import { useStaleGuard } from "@renderer/util/use-stale-guard";
import type { IpcResult } from "@shared/ipc/ipc-result";
import type { ZolModel } from "@shared/records/zol-model";
import type { TripOperationState } from "@shared/records/zol-operations";
import type { ZolDocument, ZolRecord } from "@shared/records/zol-record";
import { useEffect, useState } from "react";
import { type FiledTrips, findFiledTrips } from "./filed-trips";

interface Found extends FiledTrips {
  model: ZolModel;
}

/**
 * Turns a reply that isn't ok into a thrown error, so that refused and broken requests take the
 * same path to `failed`.
 */
async function readValue<Value>(reply: Promise<IpcResult<Value>>): Promise<Value> {
  const answer = await reply;
  if (!answer.ok) throw new Error(answer.error);
  return answer.value;
}

/** What a filed document may change, as it was when it was opened. Later changes of the trip aren't followed. */
export function useFiledTrips(workspaceId: string, file: ZolDocument) {
  const [found, setFound] = useState<Found | null>(null);
  const [tripId, setTripId] = useState("");
  const [state, setState] = useState<TripOperationState | null>(null);
  const [failed, setFailed] = useState(false);
  const finds = useStaleGuard();
  const reads = useStaleGuard();

  useEffect(() => {
    const isLatest = finds.begin();
    async function find() {
      const model = await readValue(oruDesktop.zol.model(workspaceId));
      const trips = await findFiledTrips(file, async (reference) => {
        const reply = await oruDesktop.zol.record(workspaceId, reference);
        // A record that can't be read counts as null here and doesn't end the search, whereas a
        // failed model does.
        return reply.ok ? reply.value.record : null;
      });
      if (!isLatest()) return;
      setFound({ model, ...trips });
      setTripId(trips.trips[0]?.reference.recordId ?? "");
    }
    find().catch(() => isLatest() && setFailed(true));
  }, [workspaceId, file, finds]);

  const trip: ZolRecord | undefined = found?.trips.find(({ reference }) => reference.recordId === tripId);
  useEffect(() => {
    // Begun before the early return, so that a change to no trip also outdates a read still under
    // way.
    const isLatest = reads.begin();
    if (!trip) return;
    const { reference } = trip;
    readValue(oruDesktop.zol.operationRead(workspaceId, { kind: "trip", reference })).then(
      (read) => isLatest() && read.kind === "trip" && setState(read),
      () => isLatest() && setFailed(true),
    );
    // Clears the old state when the trip changes, so that it isn't shown beside the next one.
    return () => setState(null);
  }, [workspaceId, trip, reads]);

  return { found, trip, setTripId, state, failed };
}
