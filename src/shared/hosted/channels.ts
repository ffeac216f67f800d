/*
 * Declares the requests and the one event through which the app deals with the hosted service.
 * Each request answers with an IpcResult around its value, and most name their arguments by type
 * through answered instead of a zod schema. Two flows need an order: begin hands out an attemptId
 * for finish or cancel, and start precedes poll for a device authorization. Moving content also
 * has an order, since a MigrationSelection names the revision of an inventory that was read
 * before.
 */
import { answered } from "@shared/ipc/arguments";
import { event, request } from "@shared/ipc/declare";
import type { IpcResult } from "@shared/ipc/ipc-result";
import type { PendingHostedRequest, WorkspaceRename } from "./hosted-requests";
import type { HostedCatalogEntry, HostedConnection } from "./hosted-workspace";
import type {
  MigrationInventory,
  MigrationReceipt,
  MigrationSelection,
  PersonalMove,
} from "./migration-inventory";
import type {
  DeviceAuthorization,
  OnboardingAuthorization,
  OnboardingOptions,
  OnboardingResult,
} from "./sign-in";

/**
 * Shared by the channels whose first argument is an id. It is a plain string to the compiler,
 * which therefore can't tell the id of an attempt from that of a workspace.
 */
const id = answered<string>();

/**
 * A null inside a successful result is an answer, not a failure, so callers of finish, status and
 * poll have to handle it apart from errors. The authorization from begin and start carries the
 * interval, in seconds, to leave between two questions. A rename sends the name the user saw along
 * with the new one, so that a change made meanwhile shows up as a conflict. onChanged is the one
 * entry that is not asked for: it carries a single string.
 */
export const hostedChannels = {
  begin: request("hosted:begin", answered<OnboardingOptions | undefined>()).returns<
    IpcResult<OnboardingAuthorization>
  >(),
  /** Null while the attempt has not ended. */
  finish: request("hosted:finish", id).returns<IpcResult<OnboardingResult | null>>(),
  cancel: request("hosted:cancel", id).returns<IpcResult<null>>(),
  catalog: request("hosted:catalog").returns<IpcResult<HostedCatalogEntry[]>>(),
  origin: request("hosted:origin").returns<IpcResult<string>>(),
  invitation: request("hosted:invitation", answered<string>()).returns<IpcResult<null>>(),
  inventory: request("hosted:migration-inventory", id).returns<IpcResult<MigrationInventory>>(),
  migrate: request("hosted:migrate", id, answered<MigrationSelection>()).returns<
    IpcResult<MigrationReceipt>
  >(),
  /** What the personal space on this device holds while a sign-in leads to the one at the service. */
  personalOnDevice: request("hosted:personal-on-device").returns<IpcResult<MigrationInventory>>(),
  movePersonal: request("hosted:move-personal", answered<PersonalMove>()).returns<IpcResult<null>>(),
  pending: request("hosted:pending", id).returns<IpcResult<PendingHostedRequest[]>>(),
  /** The service's own reply; `conflict: true` in it means that the write was refused. */
  resume: request("hosted:resume", id, answered<string>()).returns<IpcResult<unknown>>(),
  status: request("hosted:status", id).returns<IpcResult<HostedConnection | null>>(),
  rename: request("hosted:rename", id, answered<WorkspaceRename>()).returns<IpcResult<HostedConnection>>(),
  start: request("hosted:start", id, answered<string>()).returns<IpcResult<DeviceAuthorization>>(),
  poll: request("hosted:poll", id).returns<IpcResult<HostedConnection | null>>(),
  disconnect: request("hosted:disconnect", id).returns<IpcResult<null>>(),
  onChanged: event("hosted:changed").carries<string>(),
};
