import { useZolRead } from "@renderer/records/use-zol-read";
import type { LiveRead } from "@renderer/util/use-live-read";
import { type ZolReference, zolIdentity } from "@shared/content/workspace-references";
import type { ZolModel } from "@shared/records/zol-model";
import type { TravelOperationsState, TripOperationState } from "@shared/records/zol-operations";

/**
 * What an agency has recorded about a trip, a client or a supplier, or without one about all trips. Every view of it has
 * the same name for it, so that each can begin with what another has read.
 */
export function useTravelOperations(
  workspaceId: string,
  { modelDigest }: ZolModel,
  reference: ZolReference | null,
): LiveRead<TravelOperationsState> {
  const key = `travel-operations:${reference ? zolIdentity(reference) : ""}:${modelDigest}`;
  const read = useZolRead(workspaceId, key, () =>
    oruDesktop.zol.operationRead(workspaceId, { kind: "travel-operations", reference }),
  );
  return { ...read, value: read.value?.kind === "travel-operations" ? read.value : null };
}

/** The plan of a trip, with how far it has come. */
export function useTripOperations(
  workspaceId: string,
  reference: ZolReference,
): LiveRead<TripOperationState> {
  const read = useZolRead(workspaceId, `trip-operations:${zolIdentity(reference)}`, () =>
    oruDesktop.zol.operationRead(workspaceId, { kind: "trip", reference }),
  );
  return { ...read, value: read.value?.kind === "trip" ? read.value : null };
}
