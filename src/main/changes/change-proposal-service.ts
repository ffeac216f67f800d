import { createKeyedQueue } from "@shared/util/serial-queue";
import { applyProposal } from "./apply-proposal";
import type { ChangeServices } from "./change-scope";
import { listComms, readyComms, saveComms } from "./comms-drafts";
import { draftRemaining } from "./draft-remaining";
import { prepareProposal } from "./prepare-proposal";
import { discardProposal, listProposals, readProposalOf } from "./proposals";
import { revertProposal } from "./revert-proposal";

/**
 * The proposed changes and the message drafts of all workspaces. What writes waits for its turn in the workspace. Each
 * function takes the workspace's id first and checks what else it is given; a refusal's message is its code.
 */
export function createChangeProposalService(options: ChangeServices) {
  const services = { ...options, applying: new Set<string>() };
  const inTurn = createKeyedQueue();
  return {
    list: (workspaceId: string) => listProposals(services, workspaceId),
    read: (workspaceId: string, id: unknown) => readProposalOf(services, workspaceId, id),
    /** Only an agent says whether it has read something personal. */
    prepare: (workspaceId: string, input: unknown, isPrivate?: boolean) =>
      inTurn(workspaceId, () =>
        prepareProposal(services, workspaceId, input, { isPrivate, isOfAgent: isPrivate !== undefined }),
      ),
    /** Only the user's own approval in the page may lead here. */
    apply: (workspaceId: string, selection: unknown, isRetry = false) =>
      inTurn(workspaceId, () => applyProposal(services, workspaceId, selection, isRetry)),
    remaining: (workspaceId: string, input: unknown) =>
      inTurn(workspaceId, () => draftRemaining(services, workspaceId, input)),
    discard: (workspaceId: string, input: unknown) =>
      inTurn(workspaceId, () => discardProposal(services, workspaceId, input)),
    revert: (workspaceId: string, id: unknown) =>
      inTurn(workspaceId, () => revertProposal(services, workspaceId, id)),
    commsList: (workspaceId: string) => listComms(services, workspaceId),
    commsSave: (workspaceId: string, input: unknown, savedBy?: "assistant", isPrivate?: boolean) =>
      inTurn(workspaceId, () => saveComms(services, workspaceId, input, savedBy, isPrivate)),
    /** Only the user's own approval in the page may lead here. */
    commsReady: (workspaceId: string, input: unknown) =>
      inTurn(workspaceId, () => readyComms(services, workspaceId, input)),
  };
}

export type ChangeProposalService = ReturnType<typeof createChangeProposalService>;

/** What an agent may do: draft, and see what became of it. */
export type ChangeDrafting = Pick<ChangeProposalService, "prepare" | "read" | "commsSave" | "commsList">;
