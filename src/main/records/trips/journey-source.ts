import type { HostedConnectionService } from "@main/hosted/hosted-connection-service";
import type { ZolReference } from "@shared/content/workspace-references";
import type { HostedBinding } from "@shared/hosted/hosted-workspace";
import { type JourneyManifest, validJourneyManifest } from "@shared/records/journey";
import type { TripOperationState } from "@shared/records/zol-operations";
import { isObject } from "@shared/util/guards";
import type { ZolReadService } from "../client/zol-read-service";

export interface JourneyServices {
  hosted: Pick<HostedConnectionService, "descriptor" | "identity" | "generation" | "request">;
  records: Pick<ZolReadService, "operationRead">;
}

/** What the calls on journeys fail with is shown to the user as it stands. */
export function insist(holds: boolean, message: string): asserts holds {
  if (!holds) throw new Error(message);
}

/** What a journey is made of: the trip among the records, and the scenes that the platform has for its items. */
export function journeySource({ hosted, records }: JourneyServices) {
  return {
    async connectionOf(workspaceId: string): Promise<HostedBinding> {
      const connection = await hosted.descriptor(workspaceId);
      insist(connection?.availability === "connected", "Journey connection unavailable.");
      return connection.binding;
    },

    /** Another text after every sign-in, sign-out and change of account. */
    async connectionState(workspaceId: string): Promise<string> {
      const identity = await hosted.identity(workspaceId);
      return JSON.stringify([identity, hosted.generation(workspaceId)]);
    },

    async tripState(workspaceId: string, reference: ZolReference): Promise<TripOperationState> {
      const state = await records.operationRead(workspaceId, { kind: "trip", reference });
      insist(state.kind === "trip", "invalid");
      return state;
    },

    async manifest(workspaceId: string, tripId: string, itemId: string): Promise<JourneyManifest> {
      const path = [tripId, itemId].map(encodeURIComponent).join("/");
      const reply = await hosted.request(workspaceId, `/api/v1/oru/journey/${path}`);
      const manifest = isObject(reply) ? reply.data : undefined;
      const isAsked =
        validJourneyManifest(manifest) && manifest.tripId === tripId && manifest.itemId === itemId;
      insist(isAsked, "Platform journey is unavailable.");
      return manifest;
    },
  };
}
