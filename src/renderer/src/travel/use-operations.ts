import { useOperationState } from "@renderer/records/operations/use-operation-state";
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
  return useOperationState(workspaceId, key, { kind: "travel-operations", reference });
}

/** The plan of a trip, with how far it has come. */
export function useTripOperations(
  workspaceId: string,
  reference: ZolReference,
): LiveRead<TripOperationState> {
  const key = `trip-operations:${zolIdentity(reference)}`;
  return useOperationState(workspaceId, key, { kind: "trip", reference });
}
