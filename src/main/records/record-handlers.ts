import { hostedStoreRefusal } from "@main/content/content-error";
import type { WorkspaceContentRegistry } from "@main/content/registry/workspace-content-registry";
import type { IpcContext } from "@main/ipc/context";
import { appLog } from "@main/log/app-log";
import type { ChannelName, ChannelTable } from "@shared/bridge/ipc-contracts";
import type { ZolResult } from "@shared/records/zol-result";
import type { ZolReadService } from "./client/zol-read-service";
import { readHouseholdSettings } from "./household-settings";
import type { ZolCreationService } from "./journals/zol-creation-service";
import type { ZolFlowService } from "./journals/zol-flow-service";
import type { ZolOperationService } from "./journals/zol-operation-service";
import { PageRefusal } from "./page-writes";
import { connectToLocalRecords, pickTripEvidence, saveRecordFile } from "./picked-records";
import type { DestinationService } from "./trips/destination-service";
import type { TripProposalService } from "./trips/trip-proposal-service";
import { ZolReadError } from "./zol-read-error";

export interface RecordHandlerServices {
  registry: WorkspaceContentRegistry;
  records: ZolReadService;
  operations: ZolOperationService;
  flows: ZolFlowService;
  creations: ZolCreationService;
  destinations: DestinationService;
  proposals: TripProposalService;
  activeWorkspaceId(): string | null;
}

type RecordChannel = Extract<ChannelName<"request">, `zol:${string}`>;
type ValueOf<Name extends RecordChannel> = ChannelTable[Name] extends { reply?: [ZolResult<infer Value>] }
  ? Value
  : never;

async function answer<Value>(work: () => Value | Promise<Value>): Promise<ZolResult<Value>> {
  try {
    return { ok: true, value: await work() };
  } catch (error) {
    if (error instanceof ZolReadError) {
      const trashedPageId = error instanceof PageRefusal ? error.trashedPageId : undefined;
      const { code, definitive } = error;
      return { ok: false, error: code, definitive, ...(trashedPageId && { trashedPageId }) };
    }
    // Pages are written beside records, and wait for the same network and sign-in.
    const refusal = hostedStoreRefusal(error);
    if (!refusal) appLog.warn("records", "A call failed", error);
    return { ok: false, error: refusal ?? "storage", definitive: false };
  }
}

/** The records of hosted and local record models, and what is written to them. Each service checks what it is given. */
export function registerRecordHandlers(context: IpcContext, services: RecordHandlerServices): void {
  const { handle, broadcast, shell } = context;
  const { registry, records, operations, flows, creations, destinations, proposals } = services;

  function serve<Name extends RecordChannel>(
    name: Name,
    action: (workspaceId: string, value: unknown) => ValueOf<Name> | Promise<ValueOf<Name>>,
  ): void {
    const handler = (id: unknown, value: unknown) =>
      answer(() => {
        registry.assertWorkspace(id);
        return action(id as string, value);
      });
    // Every channel of the group takes a workspace's id and at most one value, which the compiler can't see.
    handle(name, handler as never);
  }

  /** Only a command that was carried out changes what the page shows. */
  const changing =
    <Value>(action: (workspaceId: string, value: unknown) => Promise<Value>) =>
    async (workspaceId: string, value: unknown) => {
      const reply = await action(workspaceId, value);
      broadcast("zol:changed", { workspaceId, reason: "content" });
      return reply;
    };

  serve("zol:pickEvidence", (id, trip) => pickTripEvidence(shell, services, id, trip));
  serve("zol:edit", operations.edit);
  serve("zol:pendingOperations", operations.pending);
  serve("zol:operationRead", records.operationRead);
  serve("zol:travelPlanSummary", records.travelPlanSummary);
  serve("zol:travelPlanVersion", records.travelPlanVersion);
  serve("zol:operation", operations.operation);

  serve("zol:flowState", flows.state);
  serve("zol:saveFlowDraft", flows.saveDraft);
  serve("zol:setFlowDraftDeleted", flows.setDraftDeleted);
  serve("zol:createFlow", flows.create);
  serve("zol:create", creations.create);
  serve("zol:pendingCreations", creations.pending);
  serve("zol:provisionPages", creations.provision);

  serve("zol:library", destinations.library);
  serve("zol:draftTripProposal", proposals.create);
  serve("zol:saveLibraryNote", destinations.saveLibraryNote);
  serve("zol:destinationKnowledge", records.destinationKnowledge);
  serve("zol:destination", (id, place) => destinations.read(id, place));
  serve("zol:currentDestinations", destinations.current);
  serve("zol:pinDestination", destinations.pin);
  serve("zol:saveDestinationGuide", destinations.saveGuide);

  serve("zol:command", changing(records.command));
  serve("zol:model", (id) => records.model(id));
  serve("zol:lastModel", (id) => records.lastModel(id));

  serve("zol:familyCashSnapshot", async (id, month) => ({
    ...(await records.familyCashSnapshot(id, month)),
    household: await readHouseholdSettings(),
  }));
  serve("zol:familyCoverage", records.familyCoverage);
  serve("zol:familyOwnedModel", records.familyOwnedModel);
  serve("zol:familyOwnedList", records.familyOwnedList);
  serve("zol:familyOwnedGet", records.familyOwnedGet);
  serve("zol:familyOwnedReceipt", records.familyOwnedReceipt);
  serve("zol:familyOwnedPending", records.familyOwnedPending);
  serve("zol:familyOwnedCommand", changing(records.familyOwnedCommand));
  serve("zol:familyTravelTrips", records.familyTravelTrips);
  serve("zol:familyTravelTrip", records.familyTravelTrip);
  serve("zol:familyTravelPeople", records.familyTravelPeople);
  serve("zol:familyTravelVersions", records.familyTravelVersions);
  serve("zol:familyTravelReceipt", records.familyTravelReceipt);
  serve("zol:familyTravelPending", records.familyTravelPending);
  serve("zol:familyTravelCommand", changing(records.familyTravelCommand));

  serve("zol:query", records.query);
  serve("zol:record", records.record);
  serve("zol:file", records.file);
  serve("zol:saveFile", (id, file) => saveRecordFile(shell, records, id, file));
  serve("zol:connect", (id) => connectToLocalRecords(shell, services, id));
  serve("zol:disconnect", async (id) => {
    await records.disconnect(id);
    return null;
  });
}
