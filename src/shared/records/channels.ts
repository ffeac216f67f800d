import { text, unchecked } from "@shared/ipc/arguments";
import { event, request } from "@shared/ipc/declare";
import type { IpcResult } from "@shared/ipc/ipc-result";
import type { ZolModel } from "./zol-model";

export const zolChannels = {
  schemaState: request("schema:state", text("id"), unchecked).returns<IpcResult<unknown>>(),
  schemaReview: request("schema:review", text("id"), unchecked).returns<IpcResult<unknown>>(),
  schemaApply: request("schema:apply", text("id"), unchecked).returns<IpcResult<unknown>>(),
  schemaDiscard: request("schema:discard", text("id"), unchecked).returns<IpcResult<unknown>>(),
  onSchemaChanged: event("schema:changed").carries<string>(),
  flowState: request("zol:flowState", text("id")).returns<IpcResult<unknown>>(),
  saveFlowDraft: request("zol:saveFlowDraft", text("id"), unchecked).returns<IpcResult<unknown>>(),
  setFlowDraftDeleted: request("zol:setFlowDraftDeleted", text("id"), unchecked).returns<
    IpcResult<unknown>
  >(),
  createFlow: request("zol:createFlow", text("id"), unchecked).returns<IpcResult<unknown>>(),
  pickEvidence: request("zol:pickEvidence", text("id"), unchecked).returns<IpcResult<unknown>>(),
  edit: request("zol:edit", text("id"), unchecked).returns<IpcResult<unknown>>(),
  operationRead: request("zol:operationRead", text("id"), unchecked).returns<IpcResult<unknown>>(),
  travelPlanSummary: request("zol:travelPlanSummary", text("id"), unchecked).returns<IpcResult<unknown>>(),
  travelPlanVersion: request("zol:travelPlanVersion", text("id"), unchecked).returns<IpcResult<unknown>>(),
  operation: request("zol:operation", text("id"), unchecked).returns<IpcResult<unknown>>(),
  pendingOperations: request("zol:pendingOperations", text("id")).returns<IpcResult<unknown>>(),
  create: request("zol:create", text("id"), unchecked).returns<IpcResult<unknown>>(),
  pendingCreations: request("zol:pendingCreations", text("id")).returns<IpcResult<unknown>>(),
  provisionPages: request("zol:provisionPages", text("id"), unchecked).returns<IpcResult<unknown>>(),
  library: request("zol:library", text("id"), unchecked).returns<IpcResult<unknown>>(),
  draftTripProposal: request("zol:draftTripProposal", text("id"), unchecked).returns<IpcResult<unknown>>(),
  saveLibraryNote: request("zol:saveLibraryNote", text("id"), unchecked).returns<IpcResult<unknown>>(),
  destinationKnowledge: request("zol:destinationKnowledge", text("id"), unchecked).returns<
    IpcResult<unknown>
  >(),
  destination: request("zol:destination", text("id"), unchecked).returns<IpcResult<unknown>>(),
  currentDestinations: request("zol:currentDestinations", text("id"), unchecked).returns<
    IpcResult<unknown>
  >(),
  pinDestination: request("zol:pinDestination", text("id"), unchecked).returns<IpcResult<unknown>>(),
  saveDestinationGuide: request("zol:saveDestinationGuide", text("id"), unchecked).returns<
    IpcResult<unknown>
  >(),
  command: request("zol:command", text("id"), unchecked).returns<IpcResult<unknown>>(),
  connect: request("zol:connect", text("id")).returns<IpcResult<unknown>>(),
  disconnect: request("zol:disconnect", text("id")).returns<IpcResult<unknown>>(),
  model: request("zol:model", text("id")).returns<IpcResult<ZolModel>>(),
  familyCashSnapshot: request("zol:familyCashSnapshot", text("id"), unchecked).returns<IpcResult<unknown>>(),
  familyCoverage: request("zol:familyCoverage", text("id")).returns<IpcResult<unknown>>(),
  familyOwnedModel: request("zol:familyOwnedModel", text("id")).returns<IpcResult<unknown>>(),
  familyOwnedList: request("zol:familyOwnedList", text("id"), unchecked).returns<IpcResult<unknown>>(),
  familyOwnedGet: request("zol:familyOwnedGet", text("id"), unchecked).returns<IpcResult<unknown>>(),
  familyOwnedReceipt: request("zol:familyOwnedReceipt", text("id"), unchecked).returns<IpcResult<unknown>>(),
  familyOwnedPending: request("zol:familyOwnedPending", text("id")).returns<IpcResult<unknown>>(),
  familyOwnedCommand: request("zol:familyOwnedCommand", text("id"), unchecked).returns<IpcResult<unknown>>(),
  familyTravelTrips: request("zol:familyTravelTrips", text("id")).returns<IpcResult<unknown>>(),
  familyTravelTrip: request("zol:familyTravelTrip", text("id"), unchecked).returns<IpcResult<unknown>>(),
  familyTravelPeople: request("zol:familyTravelPeople", text("id")).returns<IpcResult<unknown>>(),
  familyTravelVersions: request("zol:familyTravelVersions", text("id"), unchecked).returns<
    IpcResult<unknown>
  >(),
  familyTravelCommand: request("zol:familyTravelCommand", text("id"), unchecked).returns<
    IpcResult<unknown>
  >(),
  familyTravelReceipt: request("zol:familyTravelReceipt", text("id"), unchecked).returns<
    IpcResult<unknown>
  >(),
  familyTravelPending: request("zol:familyTravelPending", text("id")).returns<IpcResult<unknown>>(),
  query: request("zol:query", text("id"), unchecked).returns<IpcResult<unknown>>(),
  record: request("zol:record", text("id"), unchecked).returns<IpcResult<unknown>>(),
  file: request("zol:file", text("id"), unchecked).returns<IpcResult<unknown>>(),
  saveFile: request("zol:saveFile", text("id"), unchecked).returns<IpcResult<unknown>>(),
  onChanged: event("zol:changed").carries<string | { workspaceId: string; reason?: string }>(),
};
