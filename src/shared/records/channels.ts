/*
 * Declares the requests and events through which workspace records, their schema, trips,
 * destinations and the family area are reached. Each request is given a channel name and its
 * arguments, the workspace's id first, and is then typed with its reply; an event is typed with
 * what it carries. Apart from `answered`, `event` and `request`, the imports are types and vanish
 * when compiled, so the shapes named here bind code at compile time and bring none of their
 * modules in at run time. Schema requests reply with an `IpcResult`, those under "zol:" with a
 * `ZolResult`.
 */
import type { ZolReference } from "@shared/content/workspace-references";
import { answered } from "@shared/ipc/arguments";
import { event, request } from "@shared/ipc/declare";
import type { IpcResult } from "@shared/ipc/ipc-result";
import type { CurrentDestinations, DestinationDetail, DestinationKnowledge } from "./destinations";
import type { EvidenceUpload } from "./evidence-files";
import type { FamilyCommand, FamilyPendingRequest, FamilyReceipt } from "./family-commands";
import type { FamilyCashReport, FamilyCoverage, FamilyRecordsModel } from "./family-overview";
import type { FamilyListInput, FamilyRecord, FamilyRecordPage } from "./family-records";
import type { FamilyTravelReceipt, FamilyTripCommand } from "./family-travel";
import type {
  FamilyTravelPeople,
  FamilyTripDetail,
  FamilyTripList,
  FamilyTripVersions,
} from "./family-trip-replies";
import type {
  CreatedFlow,
  CreatedRecord,
  CreationFlowState,
  PendingCreation,
  PendingOperation,
} from "./pending-writes";
import type { RecordQuery } from "./record-query";
import type { FileReply, OperationReply, QueryReply, RecordReply, WriteReply } from "./record-replies";
import type { SchemaInput, SchemaProposal, SchemaState } from "./schema-proposals";
import type { LibraryDetail, LibraryQuery } from "./travel-library";
import type { TravelPlanSummary, TravelPlanVersion } from "./travel-plan-read";
import type { TripProposalRequest } from "./trip-proposal";
import type { ZolCommand } from "./zol-command";
import type { ZolCreateInput } from "./zol-create";
import type { CreateFlowInput, FlowDraft } from "./zol-create-flow";
import type { ZolModel } from "./zol-model";
import type { EditInput, OperationInput, OperationReadInput } from "./zol-operations";
import type { ZolResult } from "./zol-result";

/** The id by which the application knows the workspace. */
const id = answered<string>();
/**
 * For requests whose whole input, besides the workspace, is one record's reference. Where
 * something goes with it, such as `version`, `refresh`, `pinned` or `note`, the reference travels
 * as `reference` inside a single object instead, so a request that gains a second value changes
 * the shape its callers send. `answered` gets the type only as a type argument, which leaves no
 * trace at run time.
 */
const record = answered<ZolReference>();
/**
 * The family requests name a record by a plain string, not by a `ZolReference`. To the compiler
 * this, `id` and `requestId` are all strings, so it does not notice when a caller swaps two of
 * them: the workspace's id has to come first and the record's second.
 */
const recordId = answered<string>();
/**
 * Ties a family command to its receipt. The caller chooses the id and keeps it when sending the
 * command again; if the outcome stays open, the pending request carries the same id, and with it
 * the receipt can be asked for. For the commands on owned records, `isReceiptOf` also expects the
 * revision to have risen by one: an update written against revision 3 is confirmed by a receipt
 * with revision 4, and a creation, which expects 0, by one with revision 1.
 */
const requestId = answered<string>();

/**
 * The property is what code refers to, while the string is the channel's name, so renaming one
 * does not rename the other. The literal in `SchemaInput` has to match its channel's action, or
 * callers are held to another action's input. `pickEvidence`, `connect` and `saveFile` take no
 * file path from the caller. Picked evidence comes back as base64 text, a third larger than the
 * files: 3 MiB becomes 4 MiB. `currentDestinations` accepts a number or undefined, so the null
 * that `nextOffset` holds after the last trips can't be passed back. Listeners to `onChanged` must
 * tell a bare string from an object, whose `reason` may be absent.
 */
export const zolChannels = {
  schemaState: request("schema:state", id, answered<SchemaInput<"state">>()).returns<
    IpcResult<SchemaState>
  >(),
  schemaReview: request("schema:review", id, answered<SchemaInput<"review">>()).returns<
    IpcResult<SchemaProposal>
  >(),
  schemaApply: request("schema:apply", id, answered<SchemaInput<"apply">>()).returns<
    IpcResult<SchemaProposal>
  >(),
  schemaDiscard: request("schema:discard", id, answered<SchemaInput<"discard">>()).returns<
    IpcResult<SchemaProposal>
  >(),
  onSchemaChanged: event("schema:changed").carries<string>(),

  flowState: request("zol:flowState", id).returns<ZolResult<CreationFlowState>>(),
  saveFlowDraft: request("zol:saveFlowDraft", id, answered<{ scope: string; draft: FlowDraft }>()).returns<
    ZolResult<null>
  >(),
  setFlowDraftDeleted: request(
    "zol:setFlowDraftDeleted",
    id,
    answered<{ scope: string; deleted: boolean; draft: FlowDraft }>(),
  ).returns<ZolResult<CreationFlowState>>(),
  createFlow: request("zol:createFlow", id, answered<{ scope: string; input: CreateFlowInput }>()).returns<
    ZolResult<CreatedFlow>
  >(),

  /** The user chooses files as evidence for a trip; none when they cancel. */
  pickEvidence: request("zol:pickEvidence", id, record).returns<ZolResult<EvidenceUpload[]>>(),
  edit: request("zol:edit", id, answered<EditInput>()).returns<ZolResult<WriteReply>>(),
  operationRead: request("zol:operationRead", id, answered<OperationReadInput>()).returns<
    ZolResult<OperationReply>
  >(),
  travelPlanSummary: request("zol:travelPlanSummary", id, record).returns<ZolResult<TravelPlanSummary>>(),
  travelPlanVersion: request(
    "zol:travelPlanVersion",
    id,
    answered<{ reference: ZolReference; version: number }>(),
  ).returns<ZolResult<TravelPlanVersion>>(),
  operation: request("zol:operation", id, answered<OperationInput>()).returns<ZolResult<OperationReply>>(),
  pendingOperations: request("zol:pendingOperations", id).returns<ZolResult<PendingOperation[]>>(),
  create: request("zol:create", id, answered<ZolCreateInput>()).returns<ZolResult<CreatedRecord>>(),
  pendingCreations: request("zol:pendingCreations", id).returns<ZolResult<PendingCreation[]>>(),
  /** Answers the id of the record's own page. */
  provisionPages: request("zol:provisionPages", id, record).returns<ZolResult<string>>(),

  library: request("zol:library", id, answered<LibraryQuery>()).returns<ZolResult<LibraryDetail>>(),
  /** Answers the id of the page, like the two others that write one. */
  draftTripProposal: request("zol:draftTripProposal", id, answered<TripProposalRequest>()).returns<
    ZolResult<string>
  >(),
  saveLibraryNote: request("zol:saveLibraryNote", id, answered<LibraryQuery & { note: string }>()).returns<
    ZolResult<string>
  >(),
  destinationKnowledge: request(
    "zol:destinationKnowledge",
    id,
    answered<{ reference: ZolReference; refresh?: boolean }>(),
  ).returns<ZolResult<DestinationKnowledge>>(),
  destination: request("zol:destination", id, record).returns<ZolResult<DestinationDetail>>(),
  currentDestinations: request("zol:currentDestinations", id, answered<number | undefined>()).returns<
    ZolResult<CurrentDestinations>
  >(),
  pinDestination: request(
    "zol:pinDestination",
    id,
    answered<{ reference: ZolReference; pinned: boolean }>(),
  ).returns<ZolResult<null>>(),
  saveDestinationGuide: request(
    "zol:saveDestinationGuide",
    id,
    answered<{ reference: ZolReference; note: string }>(),
  ).returns<ZolResult<string>>(),

  command: request("zol:command", id, answered<ZolCommand>()).returns<ZolResult<RecordReply>>(),
  /** The user chooses the credential file of a record server on this machine; null when they cancel. */
  connect: request("zol:connect", id).returns<ZolResult<ZolModel | null>>(),
  disconnect: request("zol:disconnect", id).returns<ZolResult<null>>(),
  model: request("zol:model", id).returns<ZolResult<ZolModel>>(),
  /** What `model` last answered over the same connection, also before this start; null when it never did. */
  lastModel: request("zol:lastModel", id).returns<ZolResult<ZolModel | null>>(),

  familyCashSnapshot: request("zol:familyCashSnapshot", id, answered<string>()).returns<
    ZolResult<FamilyCashReport>
  >(),
  familyCoverage: request("zol:familyCoverage", id).returns<ZolResult<FamilyCoverage>>(),
  familyOwnedModel: request("zol:familyOwnedModel", id).returns<ZolResult<FamilyRecordsModel>>(),
  familyOwnedList: request("zol:familyOwnedList", id, answered<FamilyListInput>()).returns<
    ZolResult<FamilyRecordPage>
  >(),
  familyOwnedGet: request("zol:familyOwnedGet", id, recordId).returns<ZolResult<FamilyRecord>>(),
  familyOwnedReceipt: request("zol:familyOwnedReceipt", id, requestId).returns<ZolResult<FamilyReceipt>>(),
  familyOwnedPending: request("zol:familyOwnedPending", id).returns<ZolResult<FamilyPendingRequest | null>>(),
  familyOwnedCommand: request("zol:familyOwnedCommand", id, answered<FamilyCommand>()).returns<
    ZolResult<FamilyReceipt>
  >(),
  familyTravelTrips: request("zol:familyTravelTrips", id).returns<ZolResult<FamilyTripList>>(),
  familyTravelTrip: request("zol:familyTravelTrip", id, recordId).returns<ZolResult<FamilyTripDetail>>(),
  familyTravelPeople: request("zol:familyTravelPeople", id).returns<ZolResult<FamilyTravelPeople>>(),
  familyTravelVersions: request("zol:familyTravelVersions", id, recordId).returns<
    ZolResult<FamilyTripVersions>
  >(),
  familyTravelCommand: request("zol:familyTravelCommand", id, answered<FamilyTripCommand>()).returns<
    ZolResult<FamilyTravelReceipt>
  >(),
  familyTravelReceipt: request("zol:familyTravelReceipt", id, requestId).returns<
    ZolResult<FamilyTravelReceipt>
  >(),
  familyTravelPending: request("zol:familyTravelPending", id).returns<
    ZolResult<FamilyPendingRequest | null>
  >(),

  query: request("zol:query", id, answered<RecordQuery>()).returns<ZolResult<QueryReply>>(),
  record: request("zol:record", id, record).returns<ZolResult<RecordReply>>(),
  file: request("zol:file", id, record).returns<ZolResult<FileReply>>(),
  /** Null also when the user cancels. */
  saveFile: request("zol:saveFile", id, record).returns<ZolResult<null>>(),
  onChanged: event("zol:changed").carries<string | { workspaceId: string; reason?: string }>(),
};
