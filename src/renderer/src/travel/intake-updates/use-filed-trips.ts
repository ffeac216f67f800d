import type { IpcResult } from "@shared/ipc/ipc-result";
import type { ZolModel } from "@shared/records/zol-model";
import type { TripOperationState } from "@shared/records/zol-operations";
import type { ZolDocument, ZolRecord } from "@shared/records/zol-record";
import { useEffect, useState } from "react";
import { type FiledTrips, findFiledTrips } from "./filed-trips";

interface Found extends FiledTrips {
  model: ZolModel;
}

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

  useEffect(() => {
    let isCurrent = true;
    async function find() {
      const model = await readValue(oruDesktop.zol.model(workspaceId));
      const trips = await findFiledTrips(file, async (reference) => {
        const reply = await oruDesktop.zol.record(workspaceId, reference);
        return reply.ok ? reply.value.record : null;
      });
      if (!isCurrent) return;
      setFound({ model, ...trips });
      setTripId(trips.trips[0]?.reference.recordId ?? "");
    }
    find().catch(() => isCurrent && setFailed(true));
    return () => {
      isCurrent = false;
    };
  }, [workspaceId, file]);

  const trip: ZolRecord | undefined = found?.trips.find(({ reference }) => reference.recordId === tripId);
  useEffect(() => {
    if (!trip) return;
    let isCurrent = true;
    const { reference } = trip;
    readValue(oruDesktop.zol.operationRead(workspaceId, { kind: "trip", reference })).then(
      (read) => isCurrent && read.kind === "trip" && setState(read),
      () => isCurrent && setFailed(true),
    );
    return () => {
      isCurrent = false;
      setState(null);
    };
  }, [workspaceId, trip]);

  return { found, trip, setTripId, state, failed };
}
