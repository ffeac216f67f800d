/*
 * Connects the page's "zol:" channels to the services behind them. A call passes through `served`,
 * which checks the workspace id and runs the action inside `answer`, so that the page gets a
 * result object for a failure too. Record commands also pass through `changing`, which broadcasts
 * "zol:changed" after success. Handlers that need more than the id and one value, or must hold a
 * value back, wrap the service method in a function of their own.
 */
import { hostedStoreRefusal } from "@main/content/content-error";
import type { WorkspaceContentRegistry } from "@main/content/registry/workspace-content-registry";
import type { IpcContext } from "@main/ipc/context";
import { appLog } from "@main/log/app-log";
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

/**
 * The whole object is also handed to `pickTripEvidence` and `connectToLocalRecords`, which take
 * the registry, the records and, for evidence, the active workspace from it.
 */
interface RecordHandlerServices {
  registry: WorkspaceContentRegistry;
  records: ZolReadService;
  operations: ZolOperationService;
  flows: ZolFlowService;
  creations: ZolCreationService;
  destinations: DestinationService;
  proposals: TripProposalService;
  activeWorkspaceId(): string | null;
}

/**
 * Turns whatever the work throws, at once or later, into a result with `ok: false`. A
 * `ZolReadError` keeps its own code and `definitive`; other errors become a known refusal of the
 * hosted store or "storage", and are never definitive.
 */
async function answer<Value>(work: () => Value | Promise<Value>): Promise<ZolResult<Value>> {
  try {
    return { ok: true, value: await work() };
  } catch (error) {
    if (error instanceof ZolReadError) {
      const trashedPageId = error instanceof PageRefusal ? error.trashedPageId : undefined;
      const { code, definitive } = error;
      // The page id is added only where there is one: a refusal with "page-trashed" and the id
      // "p1" yields `trashedPageId: "p1"`, while without an id the spread adds no key at all.
      return { ok: false, error: code, definitive, ...(trashedPageId && { trashedPageId }) };
    }
    // Pages are written beside records, and wait for the same network and sign-in.
    const refusal = hostedStoreRefusal(error);
    // Only errors that aren't a known refusal are logged. The page learns no more of them than
    // "storage", so the log is where their cause can be found.
    if (!refusal) appLog.warn("records", "A call failed", error);
    return { ok: false, error: refusal ?? "storage", definitive: false };
  }
}

/** The records of hosted and local record models, and what is written to them. Each service checks what it is given. */
export function registerRecordHandlers(context: IpcContext, services: RecordHandlerServices): void {
  const { handle, broadcast, shell } = context;
  const { records, operations, flows, creations, destinations, proposals } = services;

  const served =
    <Value>(action: (workspaceId: string, value: unknown) => Value | Promise<Value>) =>
    (id: unknown, value?: unknown) =>
      answer(() => {
        // Stands inside `answer`, so an id that is refused reaches the page as a result like other
        // failures. It must come before the action, which takes the id as a checked string.
        services.registry.assertWorkspace(id);
        return action(id, value);
      });

  /** Only a command that was carried out changes what the page shows. */
  const changing =
    <Value>(action: (workspaceId: string, value: unknown) => Promise<Value>) =>
    async (workspaceId: string, value: unknown) => {
      // If the action throws, the broadcast is skipped and the error goes on to `answer`. On
      // success the broadcast is sent before the reply is returned.
      const reply = await action(workspaceId, value);
      broadcast("zol:changed", { workspaceId, reason: "content" });
      return reply;
    };

  handle(
    "zol:pickEvidence",
    served((id, trip) => pickTripEvidence(shell, services, id, trip)),
  );
  // Service methods are passed without their object here and below, so one that is registered this
  // way can't rely on `this`. Edits and operations need no `changing`: their service calls its own
  // `changed`, even when sending fails.
  handle("zol:edit", served(operations.edit));
  handle("zol:pendingOperations", served(operations.pending));
  handle("zol:operationRead", served(records.operationRead));
  handle("zol:travelPlanSummary", served(records.travelPlanSummary));
  handle("zol:travelPlanVersion", served(records.travelPlanVersion));
  handle("zol:operation", served(operations.operation));

  handle("zol:flowState", served(flows.state));
  handle("zol:saveFlowDraft", served(flows.saveDraft));
  handle("zol:setFlowDraftDeleted", served(flows.setDraftDeleted));
  handle("zol:createFlow", served(flows.create));
  handle("zol:create", served(creations.create));
  handle("zol:pendingCreations", served(creations.pending));
  handle("zol:provisionPages", served(creations.provision));

  handle("zol:library", served(destinations.library));
  handle("zol:draftTripProposal", served(proposals.create));
  handle("zol:saveLibraryNote", served(destinations.saveLibraryNote));
  handle("zol:destinationKnowledge", served(records.destinationKnowledge));
  // `includeKnowledge` keeps its default of false, so this reply has no `sharedKnowledge`;
  // "zol:destinationKnowledge" is the channel for that.
  handle(
    "zol:destination",
    served((id, place) => destinations.read(id, place)),
  );
  // The value is the offset. When the page sends none, the method's default of 0 applies and the
  // first trips are read.
  handle("zol:currentDestinations", served(destinations.current));
  handle("zol:pinDestination", served(destinations.pin));
  handle("zol:saveDestinationGuide", served(destinations.saveGuide));

  handle("zol:command", served(changing(records.command)));
  // Only the id is passed on; a value that the page sends along is dropped here.
  handle(
    "zol:model",
    served((id) => records.model(id)),
  );
  handle(
    "zol:lastModel",
    served((id) => records.lastModel(id)),
  );

  // The snapshot is awaited first, so the settings aren't read if it fails. `household` comes last
  // and would replace a field of that name in the snapshot.
  handle(
    "zol:familyCashSnapshot",
    served(async (id, month) => ({
      ...(await records.familyCashSnapshot(id, month)),
      household: await readHouseholdSettings(),
    })),
  );
  handle("zol:familyCoverage", served(records.familyCoverage));
  handle("zol:familyOwnedModel", served(records.familyOwnedModel));
  handle("zol:familyOwnedList", served(records.familyOwnedList));
  handle("zol:familyOwnedGet", served(records.familyOwnedGet));
  handle("zol:familyOwnedReceipt", served(records.familyOwnedReceipt));
  handle("zol:familyOwnedPending", served(records.familyOwnedPending));
  handle("zol:familyOwnedCommand", served(changing(records.familyOwnedCommand)));
  handle("zol:familyTravelTrips", served(records.familyTravelTrips));
  handle("zol:familyTravelTrip", served(records.familyTravelTrip));
  handle("zol:familyTravelPeople", served(records.familyTravelPeople));
  handle("zol:familyTravelVersions", served(records.familyTravelVersions));
  handle("zol:familyTravelReceipt", served(records.familyTravelReceipt));
  handle("zol:familyTravelPending", served(records.familyTravelPending));
  handle("zol:familyTravelCommand", served(changing(records.familyTravelCommand)));

  handle("zol:query", served(records.query));
  handle(
    "zol:record",
    served((id, reference) =>
      records.record(id, reference).catch((error: unknown) => {
        // It has gone, or is one of another workspace: the words for "invalid" are of fields and filters.
        const isInvalid = error instanceof ZolReadError && error.code === "invalid";
        // `definitive` is carried over to the new error. Errors with other codes are thrown on as
        // they are.
        throw isInvalid ? new ZolReadError("unavailable", error.definitive) : error;
      }),
    ),
  );
  handle("zol:file", served(records.file));
  // The page gets null both when the file was saved and when the user cancelled the dialog.
  handle(
    "zol:saveFile",
    served((id, file) => saveRecordFile(shell, records, id, file)),
  );
  handle(
    "zol:connect",
    served((id) => connectToLocalRecords(shell, services, id)),
  );
  // Whatever `disconnect` resolves to is withheld; the page gets null once it has finished.
  handle(
    "zol:disconnect",
    served(async (id) => {
      await records.disconnect(id);
      return null;
    }),
  );
}
