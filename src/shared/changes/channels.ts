import { answered } from "@shared/ipc/arguments";
import { event, request } from "@shared/ipc/declare";
import type { IpcResult } from "@shared/ipc/ipc-result";
import type {
  ChangeProposal,
  ChangeRefusal,
  ChangeSelection,
  ProposalInput,
  ProposalRevision,
} from "./change-proposals";
import type { CommsApproval, CommsDraft, CommsInput } from "./comms-drafts";

/** The id by which the application knows a workspace. */
const workspaceId = answered<string>();
const proposalId = answered<string>();

/** Every step answers with the proposal or draft as it stands afterwards. */
export const changesChannels = {
  list: request("changes:list", workspaceId).returns<IpcResult<ChangeProposal[]>>(),
  prepare: request("changes:prepare", workspaceId, answered<ProposalInput>()).returns<
    IpcResult<ChangeProposal>
  >(),
  read: request("changes:read", workspaceId, proposalId).returns<IpcResult<ChangeProposal>>(),
  /** The user's approval. A failure on the way is told by the proposal itself. */
  apply: request("changes:apply", workspaceId, answered<ChangeSelection>()).returns<
    IpcResult<ChangeProposal>
  >(),
  /** Goes on with what was approved, and repeats nothing that was written. */
  retry: request("changes:retry", workspaceId, answered<ChangeSelection>()).returns<
    IpcResult<ChangeProposal>
  >(),
  /** Drafts anew what an approval left undone. The old proposal no longer holds it. */
  remaining: request("changes:remaining", workspaceId, answered<ProposalRevision>()).returns<
    IpcResult<ChangeProposal>
  >(),
  discard: request("changes:discard", workspaceId, answered<ChangeRefusal>()).returns<
    IpcResult<ChangeProposal>
  >(),
  /** Drafts a new proposal that undoes the given one. */
  revert: request("changes:revert", workspaceId, proposalId).returns<IpcResult<ChangeProposal>>(),
  commsList: request("changes:commsList", workspaceId).returns<IpcResult<CommsDraft[]>>(),
  commsSave: request("changes:commsSave", workspaceId, answered<CommsInput>()).returns<
    IpcResult<CommsDraft>
  >(),
  commsReady: request("changes:commsReady", workspaceId, answered<CommsApproval>()).returns<
    IpcResult<CommsDraft>
  >(),
  /** A proposal or a draft of the workspace was written. */
  onChanged: event("changes:changed").carries<string>(),
};
