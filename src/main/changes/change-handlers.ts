import { answering, messageCode } from "@main/ipc/answer";
import type { IpcContext } from "@main/ipc/context";
import { isString } from "@shared/util/guards";
import { insist, OPEN_OUTCOME } from "./change-error";
import type { ChangeProposalService } from "./change-proposal-service";

const MAX_ID_LENGTH = 100;

const reply = answering(messageCode, OPEN_OUTCOME);

const answer = <Value>(workspaceId: unknown, work: (workspaceId: string) => Promise<Value>) =>
  reply(() => {
    insist(isString(workspaceId) && workspaceId.length <= MAX_ID_LENGTH, "invalid");
    return work(workspaceId);
  });

/** The user's review of proposed changes and message drafts. */
export function registerChangeProposalHandlers({ handle }: IpcContext, service: ChangeProposalService): void {
  handle("changes:list", (workspace) => answer(workspace, (id) => service.list(id)));
  handle("changes:prepare", (workspace, input) => answer(workspace, (id) => service.prepare(id, input)));
  handle("changes:read", (workspace, proposalId) => answer(workspace, (id) => service.read(id, proposalId)));
  handle("changes:apply", (workspace, selection) => answer(workspace, (id) => service.apply(id, selection)));
  handle("changes:retry", (workspace, selection) =>
    answer(workspace, (id) => service.apply(id, selection, true)),
  );
  handle("changes:remaining", (workspace, input) => answer(workspace, (id) => service.remaining(id, input)));
  handle("changes:discard", (workspace, input) => answer(workspace, (id) => service.discard(id, input)));
  handle("changes:revert", (workspace, proposalId) =>
    answer(workspace, (id) => service.revert(id, proposalId)),
  );
  handle("changes:commsList", (workspace) => answer(workspace, (id) => service.commsList(id)));
  handle("changes:commsSave", (workspace, input) => answer(workspace, (id) => service.commsSave(id, input)));
  handle("changes:commsReady", (workspace, input) =>
    answer(workspace, (id) => service.commsReady(id, input)),
  );
}
