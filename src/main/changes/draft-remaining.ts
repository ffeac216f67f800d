import { type ChangeProposal, validProposalRevision } from "@shared/changes/change-proposals";
import { isRefused, onLiveData, remainingGroups } from "@shared/changes/remaining-groups";
import { insist } from "./change-error";
import { keepRevision, writeChange } from "./change-files";
import { takeChangeScope } from "./change-scope";
import { withoutContinued } from "./continued-groups";
import { draftProposal } from "./prepare-proposal";
import { type ProposalServices, readProposal } from "./proposals";

/**
 * Drafts what an approval left undone. From the moment in which the new proposal is written, the old one is without it,
 * so that nothing carries it out a second time.
 */
export async function draftRemaining(
  services: ProposalServices,
  workspaceId: string,
  input: unknown,
  isWithRefused = true,
): Promise<ChangeProposal> {
  insist(validProposalRevision(input), "invalid");
  const scope = await takeChangeScope(services, workspaceId);
  const old = await readProposal(services, scope, input.id);
  const groups = remainingGroups(old, isWithRefused);
  insist(old.revision === input.revision && groups.length > 0, "conflict");
  const rest = { title: old.title, groups: onLiveData(groups) };
  const continues = { id: old.id, groups: groups.map(({ id }) => id) };
  try {
    if (groups.length === old.groups.length)
      return await draftProposal(services, scope, rest, old, { drafted: groups });
    await keepRevision(scope, old);
    const next = await draftProposal(services, scope, rest, null, { continues, drafted: groups });
    // Should this fail, each look at the old one leaves out what has gone on.
    await writeChange(services, scope, "proposal", withoutContinued(old, [next])).catch(() => {});
    return next;
  } catch (error) {
    if (!groups.some(isRefused)) throw error;
    // What was refused may be refused again, which must not keep the others back.
    return draftRemaining(services, workspaceId, input, false).catch(() => {
      throw error;
    });
  }
}
